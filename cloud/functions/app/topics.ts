import { shopPath, userPath } from '#records';
import { invalid } from '../../errors';
import type { Input } from '../../input';
import { type Requester, belongsToShop, actsForPlatform, uidOf } from '../access';

const ADMINISTRATORS = 'adminnoti';

/** A device holds these while it wants no notices of customers' orders, or of staff's. Nothing is ever sent to them. */
export const Refusal = { customerOrders: 'rej_co', staffOrders: 'rej_so' } as const;

const OPEN_TO_ALL: string[] = ['all', 'ios', 'android', ...Object.values(Refusal)];

export function deviceToken(input: Input, name = 'token') {
  const token = input.text(name, 200);
  if (!/^[\w:.-]+$/.test(token)) throw invalid(`"${name}" is not a device's token.`);
  return token;
}

/**
 * Whose topic it is. Devices choose the keys of new shops, so a shop comes last:
 * one that is named like a person or like the administrators must not get their notices.
 */
export async function audienceOf({ documents }: Pick<Requester, 'documents'>, topic: string) {
  if (OPEN_TO_ALL.includes(topic)) return 'everybody';
  if (topic === ADMINISTRATORS) return 'administrators';
  return !(await documents.get(userPath(topic))) && (await documents.get(shopPath(topic))) ? 'shop' : 'person';
}

export async function mayJoin(requester: Requester, topic: string): Promise<boolean> {
  const audience = await audienceOf(requester, topic);
  if (audience === 'everybody' || topic === uidOf(requester) || (await actsForPlatform(requester))) return true;
  return audience === 'shop' && belongsToShop(requester, topic);
}
