import type { MapScene } from '#platform/maps';
import type { Coordinates } from '#records';

const METRES_A_DEGREE = 111_200;
/** From the centre to the nearer edge of the drawing, in its own units. */
export const REACH = 200;
const LEAST_REACH_METRES = 700;
const BLOCK_METRES = 200;

/** A scene on a plain grid around its centre, so far out that all of it shows. */
export function drawingOf({ centre, markers, route }: MapScene) {
  const eastward = METRES_A_DEGREE * Math.cos((centre.latitude * Math.PI) / 180);
  const metresTo = ({ latitude, longitude }: Coordinates) => [
    (longitude - centre.longitude) * eastward,
    (centre.latitude - latitude) * METRES_A_DEGREE,
  ];
  const scale = REACH / Math.max(LEAST_REACH_METRES, ...route.flatMap(metresTo).map(metres => Math.abs(metres) * 1.2));
  const place = (point: Coordinates) => metresTo(point).map(metres => metres * scale);
  const block = BLOCK_METRES * scale * Math.ceil(20 / (BLOCK_METRES * scale));
  // The grid hangs on whole degrees, so it moves under the driver.
  const [x, y] = place({ latitude: Math.round(centre.latitude), longitude: Math.round(centre.longitude) });
  return {
    grid: { block, x: x % block, y: y % block },
    line: route.map(place).join(' '),
    markers: markers.map(marker => ({ ...marker, at: place(marker.position) })),
  };
}
