import { environment } from '#platform';
import { type Shop, shopAddress } from '#records';

/** Opens the shop as its takeaway code does. */
export const shareLink = (shopkey: string, name: string) => environment.webOrigin + shopAddress(shopkey, name, 'takeaway');

/** A phone's own map takes the position; without one, and in a browser, the address is searched. */
export function mapAddress({ position, address }: Shop, platform: string): string {
  const point = position?.geopoint && `${position.geopoint.latitude},${position.geopoint.longitude}`;
  if (point && platform === 'android') return `geo:0,0?q=${point}`;
  if (point && platform === 'ios') return `maps://?q=${point}`;
  return `${environment.mapSearchAddress}?${new URLSearchParams({ api: '1', query: address ?? '' })}`;
}
