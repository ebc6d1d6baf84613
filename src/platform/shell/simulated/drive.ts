import type { Coordinates } from '#records';
import { distanceKm } from '#records/geo';
import { pause } from '../../held';
import type { SimulatedShell } from './simulated-shell';

/** Faster than the law allows, so that a delivery can be watched to its end. */
const KM_A_SECOND = 0.03;

/** "-27.47, 153.02; -27.46, 153.04" */
export const pointsIn = (text: string): Coordinates[] =>
  text.split(';').flatMap(point => {
    const [latitude, longitude] = point.split(',').map(parseFloat);
    return Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180 ? { latitude, longitude } : [];
  });

/** Takes the phone through the points in straight lines. It stops when anything else moves it. */
export async function drive(shell: SimulatedShell, route: Coordinates[]) {
  for (const stop of route) {
    const from = shell.position ?? stop;
    const seconds = Math.ceil(distanceKm(from, stop) / KM_A_SECOND) || 1;
    for (let second = 1; second <= seconds; second++) {
      const along = (axis: keyof Coordinates) => from[axis] + ((stop[axis] - from[axis]) * second) / seconds;
      const here = (shell.position = { latitude: along('latitude'), longitude: along('longitude') });
      await pause(1000);
      if (shell.position !== here) return;
    }
  }
}
