/*
 * Asks the maps service over HTTP and cuts its answers down to what the callers need. The requests
 * go through `get`, which adds the key and turns a network failure or a bad HTTP status into
 * UNAVAILABLE. A refusal can also come inside a successful response, so geocoding and directions
 * look at the `status` in the body as well.
 */
import { type GeocodeAnswer, type LatLng, type Leg, pointText, type TimeZoneAnswer } from '#records/geo';
import { CloudError } from '../../errors';
import type { MapsService } from '../outside';

interface Route {
  legs: Leg[];
  overview_polyline?: { points: string };
}

/** The service writes a line as steps of 0.00001 degrees, five bits to a character; a character below "_" ends a number. */
export function decodePath(encoded: string): LatLng[] {
  const steps = (encoded.match(/[_-~]*[?-^]/g) ?? []).map(characters => {
    // The lowest five bits come first, hence the fold from the right; the remainder drops the mark
    // that more characters follow. "_A" gives 2 * 32 + 0 = 64.
    const bits = characters.split('').reduceRight((sum, character) => sum * 32 + ((character.charCodeAt(0) - 63) % 32), 0);
    // The lowest bit carries the sign: 64 becomes 32, 1 becomes -1 and 3 becomes -2.
    return bits % 2 ? -(bits + 1) / 2 : bits / 2;
  });
  const path: LatLng[] = [];
  // Numbers alternate between latitude and longitude, each relative to the point before. The sums
  // stay whole until a point is written, so rounding does not build up along the line. A last
  // number without a partner is dropped.
  for (let at = 0, lat = 0, lng = 0; at + 1 < steps.length; at += 2) {
    lat += steps[at];
    lng += steps[at + 1];
    path.push({ lat: lat / 1e5, lng: lng / 1e5 });
  }
  return path;
}

/** The real maps service. */
export function mapsServiceAt({ address, key }: { address: string; key: string }): MapsService {
  async function get(service: string, query: Record<string, string>) {
    // `key` comes last, so nothing in `query` can replace it.
    const response = await fetch(`${address}/maps/api/${service}?${new URLSearchParams({ ...query, key })}`).catch(() => undefined);
    if (!response?.ok) throw new CloudError('UNAVAILABLE', 'The maps service did not answer.');
    return response;
  }
  async function geocode(query: Record<string, string>): Promise<GeocodeAnswer> {
    const { results, status = 'OK' } = (await (await get('geocode/json', query)).json()) as GeocodeAnswer & { status?: string };
    // A wrong key or a spent quota comes with an empty list too, which would blame the address.
    return ['OK', 'ZERO_RESULTS'].includes(status) ? { results } : {};
  }
  return {
    find: text => geocode({ address: text }),
    addressAt: point => geocode({ latlng: pointText(point) }),
    async timeZoneAt(point, now) {
      const response = await get('timezone/json', { location: pointText(point), timestamp: String(now.getTime() / 1000) });
      return { timeZoneId: ((await response.json()) as TimeZoneAnswer).timeZoneId };
    },
    async directions({ waypoints, ...ends }) {
      // `waypoints` is left out when there are none, as URLSearchParams would send the word
      // "undefined".
      const response = await get('directions/json', { ...ends, ...(waypoints && { waypoints }), language: 'en' });
      const { status, routes = [] } = (await response.json()) as { status: string; routes?: Route[] };
      // Finding no route is a proper answer and gives an empty list; any other status is a
      // failure.
      if (!['OK', 'ZERO_RESULTS', 'NOT_FOUND'].includes(status)) throw new CloudError('UNAVAILABLE', 'The maps service did not look.');
      return { routes: routes.map(({ legs, overview_polyline }) => ({ legs, path: decodePath(overview_polyline?.points ?? '') })) };
    },
    async pictureOf(point) {
      const center = pointText(point);
      const response = await get('staticmap', { center, zoom: '17', size: '600x300', markers: `size:mid|color:red|${center}` });
      return `data:${response.headers.get('content-type')};base64,${Buffer.from(await response.arrayBuffer()).toString('base64')}`;
    },
  };
}
