import { type GeocodeAnswer, pointText, type TimeZoneAnswer } from '#records/geo';
import { CloudError } from '../../errors';
import type { MapsService } from '../outside';

/** The real maps service. */
export function mapsServiceAt({ address, key }: { address: string; key: string }): MapsService {
  async function get(service: string, query: Record<string, string>) {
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
    async pictureOf(point) {
      const center = pointText(point);
      const response = await get('staticmap', { center, zoom: '17', size: '600x300', markers: `size:mid|color:red|${center}` });
      return `data:${response.headers.get('content-type')};base64,${Buffer.from(await response.arrayBuffer()).toString('base64')}`;
    },
  };
}
