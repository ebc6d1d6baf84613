import { environment } from '../environment';

interface Place {
  address?: string | null;
  position?: { geopoint?: { latitude: number; longitude: number } | null } | null;
}

/** A phone's own map takes the position; without one, and in a browser, the address is searched. */
export function mapAddress({ position, address }: Place, platform: string): string {
  const point = position?.geopoint && `${position.geopoint.latitude},${position.geopoint.longitude}`;
  if (point && platform === 'android') return `geo:0,0?q=${point}`;
  if (point && platform === 'ios') return `maps://?q=${point}`;
  return `${environment.mapSearchAddress}?${new URLSearchParams({ api: '1', query: address ?? '' })}`;
}
