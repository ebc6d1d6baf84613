import type { Shop } from './shop';

const USUAL_ZONE = 'Australia/Brisbane';

/** What the shop's clock shows at a moment, as a date whose local fields say so. Opening hours and time windows go by it. */
export function shopClock({ timeZoneId }: Pick<Shop, 'timeZoneId'>, moment: Date): Date {
  try {
    return new Date(moment.toLocaleString('sv-SE', { timeZone: timeZoneId || USUAL_ZONE }).replace(' ', 'T'));
  } catch {
    return shopClock({}, moment);
  }
}
