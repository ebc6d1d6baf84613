import type { CartForm } from '#app';
import { OrderState } from '#records';
import type { OrderDraft, PlacedOrder } from '#records/sale';
import { pickupNote, type PickupTime, wantedAt } from './pickup-time';

interface NoteParts {
  pickupTime?: PickupTime;
  /** The answer to the shop's required question, and what stands before it. */
  customMemo?: string;
  tag?: string;
  comment?: string | null;
}

/** All that the kitchen should read about an order, a line each. */
export function orderNote({ pickupTime, customMemo, tag, comment }: NoteParts): string | null {
  const answer = customMemo && `## ${tag ? `${tag}: ` : ''}${customMemo}##`;
  return [pickupTime && pickupNote(pickupTime), answer, comment].filter(Boolean).join('\r\n') || null;
}

/** The shop may have cancelled it before the customer hears that it got through. */
export function reachedText({ shortno }: PlacedOrder, { orderinfo, detail }: OrderDraft): string {
  const order = `order #${shortno ?? orderinfo.orderno}`;
  return detail.state === OrderState.cancelled ? `The shop has cancelled your ${order}.` : `Your ${order} has reached the shop.`;
}

/** For a guest whose earlier try got through: what he has typed since is not on the order. Empty if nothing is missing. */
export function lackingText({ orderinfo, detail }: OrderDraft, { shopkey, comment, scheduleOrderTime: time }: CartForm): string {
  const lacksNote = !!comment && !orderinfo.comment?.includes(comment);
  const lacksTime = !!time && orderinfo.pickup !== 'delivery' && orderinfo.wantedAt !== wantedAt(time);
  return shopkey === detail.shopkey && (lacksNote || lacksTime) ? '\nIt lacks what you have typed since. Please tell our staff.' : '';
}
