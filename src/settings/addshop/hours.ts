import { dayNames, type OpenHoursDay, ShopStatus } from '#records';

export const CLOSED = 'Closed';

/** Always seven days, whatever is stored. */
export const weekOf = (stored?: readonly OpenHoursDay[] | null): Required<OpenHoursDay>[] =>
  dayNames.map((day, at) => ({ day, text: stored?.[at]?.text ?? '', memo: stored?.[at]?.memo ?? '' }));

export const withRange = (text: string, range: string) => (text && text !== CLOSED ? `${text}, ${range}` : range);

/** Only the platform takes a shop out of the other states. A shop that is not stored yet has no status. */
export function toggledStatus(status: ShopStatus | undefined): ShopStatus {
  if (status === ShopStatus.open) return ShopStatus.temporarilyClosed;
  return status === ShopStatus.temporarilyClosed || status === undefined ? ShopStatus.open : status;
}

/** In hours; 0, which is "not set", when a text is no number. */
export function typedLastOrder(hours: string, minutes: string): number {
  const time = Number(hours) + Number(minutes) / 60;
  return Number.isFinite(time) ? time : 0;
}
