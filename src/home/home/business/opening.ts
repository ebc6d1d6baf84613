import { hoursText, openNow, type Shop, ShopStatus, type WallClock } from '#records';

export interface Opening {
  open: boolean;
  /** The weekday whose hours are shown: yesterday while its hours run past midnight. */
  day: number;
  /** The card's style class; only a shop that takes orders has one. */
  look?: 'nowopen' | 'openlater';
  tag?: 'Open' | 'Open later';
  text: string;
}

/** What the shop card says about being open. */
export function openingOf({ status, openhours, orderVote }: Shop, now: WallClock): Opening {
  const takesOrders = (status ?? 0) >= ShopStatus.open;
  const { open, day } = takesOrders ? openNow(openhours, now) : { open: false, day: now.weekday };
  const look: Opening['look'] = open ? 'nowopen' : 'openlater';
  const state = { open, day, look: takesOrders ? look : undefined };
  const hours = hoursText(openhours?.[day]?.text ?? '');

  if (status === ShopStatus.pending) return { ...state, text: orderVote ? hours : 'Pending' };
  if (status === ShopStatus.temporarilyClosed) return { ...state, text: 'Temporary Closed' };
  if ((status ?? 0) < ShopStatus.openWithoutOrders || !openhours) return { ...state, text: '' };
  return hours === 'Closed' && !open ? { ...state, text: 'Today Closed' } : { ...state, tag: open ? 'Open' : 'Open later', text: hours };
}
