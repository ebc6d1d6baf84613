import type { Allowance, Context, Limits } from './function';

/** Of one address. */
const REFUSED_AT_ONE_SHOP: Allowance = { times: 40, minutes: 15 };
const REFUSED_AT_ALL_SHOPS: Allowance = { times: 100, minutes: 15 };
/** A busy café's guests have some thirty refused. After a script has used up the day for all on the Wi-Fi, each hour still lets cards through. */
const REFUSED_IN_A_DAY: Allowance = { times: 100, minutes: 24 * 60, thenHourly: 10 };

/**
 * Judges a guess at a secret, and fails once there were too many wrong ones under any of the `counts`.
 * Each is counted before it is judged, or thousands sent at once would all be judged before the first counts.
 * What could not be judged does not stay counted.
 */
export async function limitGuesses<Found>(
  limits: Limits,
  counts: Record<string, Allowance>,
  judge: () => Found | Promise<Found>,
): Promise<Found> {
  const counted: string[] = [];
  const giveBack = () => Promise.all(counted.map(what => limits.giveBack(what)));
  try {
    for (const [what, allowance] of Object.entries(counts)) {
      await limits.spend(what, allowance);
      counted.push(what);
    }
    const found = await judge();
    if (found) await giveBack();
    return found;
  } catch (error) {
    await giveBack();
    throw error;
  }
}

const refusalsAt = (shopkey: string, address: string) => ({
  [`refused cards/${shopkey}/${address}`]: REFUSED_AT_ONE_SHOP,
  [`refused cards/${address}`]: REFUSED_AT_ALL_SHOPS,
  [`refused cards/${shopkey}/${address}/day`]: REFUSED_IN_A_DAY,
});

/** Keeps people from trying out stolen cards. Phones share addresses, so only refused cards count. */
export async function limitCards<Answer>(
  shopkey: string,
  { limits, address }: Pick<Context, 'limits' | 'address'>,
  pay: () => Promise<Answer>,
  isRefused: (answer: Answer) => boolean,
): Promise<Answer> {
  let answer: Answer | undefined;
  await limitGuesses(limits, refusalsAt(shopkey, address), async () => !isRefused((answer = await pay())));
  return answer as Answer;
}

/** For a card that counted as refused until its bank had checked the payer. */
export const takeRefusalBack = (shopkey: string, { limits, address }: Pick<Context, 'limits' | 'address'>) =>
  Promise.all(Object.keys(refusalsAt(shopkey, address)).map(what => limits.giveBack(what)));
