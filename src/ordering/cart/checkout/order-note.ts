import { pickupNote, type PickupTime } from './pickup-time';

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
