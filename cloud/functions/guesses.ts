import { phoneOf } from '../caller';
import { CloudError } from '../errors';
import { payerOf } from './access';
import type { Allowance, Context, Limits } from './function';
import { tellStaffDaily } from './tell-staff';

/** Of one payer, who may be all behind an address. */
const REFUSED_AT_ONE_SHOP: Allowance = { times: 40, minutes: 15 };
const REFUSED_AT_ALL_SHOPS: Allowance = { times: 100, minutes: 15 };
/** A busy café's guests have some thirty refused. After a script has used up the day for all on the Wi-Fi, each hour still lets cards through. */
const REFUSED_IN_A_DAY: Allowance = { times: 100, minutes: 24 * 60, thenHourly: 10 };
const TRIED_OUT =
  'Somebody has had many cards refused at your shop, so for now it takes no more from that network. If it is your own Wi-Fi, guests can switch to ' +
  'mobile data to pay, or pay at the till.';
/**
 * Of all together who neither work here nor have proved a phone number, as one laptop takes hundreds of addresses. More than a single address can
 * use up, also hour by hour.
 */
const REFUSED_OF_ALL: Allowance = { times: 200, minutes: 24 * 60, thenHourly: 20 };
const TRIED_OUT_FROM_EVERYWHERE =
  'Very many cards have been refused at your shop, from many networks: somebody may be trying out stolen ones. For now, guests can pay by card in the ' +
  'app once they have signed in with their phone number, or pay at the till.';

/** The bank was not asked. */
export class PhoneNeeded extends CloudError {
  constructor() {
    super('PERMISSION_DENIED', 'To pay by card here, please sign in with your phone number first.');
  }
}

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

/** What a refused card counts under. Whoever has proved a phone number counts by that too, and not among all. */
async function countsOf(shopkey: string, context: Paying) {
  const payer = await payerOf(context);
  const phone = phoneOf(context.caller);
  const isOneOfAll = !phone && payer === context.address;
  return {
    own: { ...refusalsOf(shopkey, payer), ...(phone && refusalsOf(shopkey, phone)) },
    ofAll: isOneOfAll ? { [`refused cards/${shopkey}/of all`]: REFUSED_OF_ALL } : {},
    atThisShop: refusalsAt(shopkey, payer),
  };
}

/** Keeps people from trying out stolen cards. Phones share addresses, so only refused cards count. */
export async function limitCards<Answer>(
  shopkey: string,
  context: Paying,
  pay: () => Promise<Answer>,
  isRefused: (answer: Answer) => boolean,
): Promise<Answer> {
  const { own, ofAll, atThisShop } = await countsOf(shopkey, context);
  let isAsked = false;
  let answer: Answer | undefined;
  const ask = async () => {
    isAsked = true;
    return !isRefused((answer = await pay()));
  };
  await limitGuesses(context.limits, { ...own, ...ofAll }, ask).catch(async error => {
    if (isAsked) throw error;
    if (await isUsedUp(atThisShop, context)) await tellStaffDaily(shopkey, 'cards', TRIED_OUT, context);
    else if (await isUsedUp(ofAll, context)) {
      await tellStaffDaily(shopkey, 'cards-of-all', TRIED_OUT_FROM_EVERYWHERE, context);
      throw new PhoneNeeded();
    }
    throw error;
  });
  return answer as Answer;
}

/** A card counts as refused until its bank has checked the payer. By then he may have another address, or be signed in: give back what these name. */
export async function refusalKeys(shopkey: string, context: Paying) {
  const { own, ofAll } = await countsOf(shopkey, context);
  return Object.keys({ ...own, ...ofAll });
}
