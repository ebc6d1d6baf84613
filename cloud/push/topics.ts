import { type Requester, belongsToShop, actsForPlatform, uidOf } from '../functions/access';

export const ADMINISTRATORS = 'adminnoti';

/** A device holds these while it wants no notices of customers' orders, or of staff's. Nothing is ever sent to them. */
export const Refusal = { customerOrders: 'rej_co', staffOrders: 'rej_so' } as const;

const OPEN_TO_ALL: string[] = ['all', 'ios', 'android', ...Object.values(Refusal)];

/**
 * Whose topic it is. Devices choose the keys of new shops, so a shop comes last:
 * one that is named like a person or like the administrators must not get their notices.
 */
export function audienceOf({ documents }: Pick<Requester, 'documents'>, topic: string) {
  if (OPEN_TO_ALL.includes(topic)) return 'everybody';
  if (topic === ADMINISTRATORS) return 'administrators';
  return !documents.get(`user/${topic}`) && documents.get(`list/${topic}`) ? 'shop' : 'person';
}

export function mayJoin(requester: Requester, topic: string): boolean {
  const audience = audienceOf(requester, topic);
  if (audience === 'everybody' || topic === uidOf(requester) || actsForPlatform(requester)) return true;
  return audience === 'shop' && belongsToShop(requester, topic);
}
