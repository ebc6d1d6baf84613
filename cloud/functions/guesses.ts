import { payerOf } from './access';
import type { Allowance, Context, Limits } from './function';
import { tellStaffDaily } from './pos/tenders/checks';

/** Of one payer, who may be all behind an address. */
const REFUSED_AT_ONE_SHOP: Allowance = { times: 40, minutes: 15 };
const REFUSED_AT_ALL_SHOPS: Allowance = { times: 100, minutes: 15 };
/** A busy café's guests have some thirty refused. After a script has used up the day for all on the Wi-Fi, each hour still lets cards through. */
const REFUSED_IN_A_DAY: Allowance = { times: 100, minutes: 24 * 60, thenHourly: 10 };
const TRIED_OUT =
  'Somebody has had many cards refused at your shop, so for now it takes no more from that network. If it is your own Wi-Fi, guests can switch to ' +
  'mobile data to pay, or pay at the till.';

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

export const isUsedUp = (counts: Record<string, Allowance>, { limits }: Pick<Context, 'limits'>) =>
  limitGuesses(limits, counts, () => true).then(
    () => false,
    () => true,
  );

const refusalsAt = (shopkey: string, payer: string) => ({
  [`refused cards/${shopkey}/${payer}`]: REFUSED_AT_ONE_SHOP,
  [`refused cards/${shopkey}/${payer}/day`]: REFUSED_IN_A_DAY,
});

const refusalsOf = (shopkey: string, payer: string) => ({
  ...refusalsAt(shopkey, payer),
  [`refused cards/${payer}`]: REFUSED_AT_ALL_SHOPS,
});

type Paying = Pick<Context, 'limits' | 'documents' | 'caller' | 'address'>;

/** Keeps people from trying out stolen cards. Phones share addresses, so only refused cards count. */
export async function limitCards<Answer>(
  shopkey: string,
  context: Paying,
  pay: () => Promise<Answer>,
  isRefused: (answer: Answer) => boolean,
): Promise<Answer> {
  const payer = await payerOf(context);
  let answer: Answer | undefined;
  await limitGuesses(context.limits, refusalsOf(shopkey, payer), async () => !isRefused((answer = await pay()))).catch(async error => {
    if (await isUsedUp(refusalsAt(shopkey, payer), context)) await tellStaffDaily(shopkey, 'cards', TRIED_OUT, context);
    throw error;
  });
  return answer as Answer;
}

/** For a card that counted as refused until its bank had checked the payer. */
export const takeRefusalBack = async (shopkey: string, context: Paying) =>
  Promise.all(Object.keys(refusalsOf(shopkey, await payerOf(context))).map(what => context.limits.giveBack(what)));
