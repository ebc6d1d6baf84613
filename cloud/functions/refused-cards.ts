// Keeps people from trying out stolen cards. Phones share addresses, so only refused cards count.
import { phoneOf } from '../caller';
import { CloudError } from '../errors';
import { payerOf } from './access';
import type { Allowance, Context } from './function';
import { isUsedUp, limitGuesses } from './guesses';
import { tellStaffDaily } from './tell-staff';

/** Of one payer, who may be all behind an address: in a theatre's interval, sixty may be at their banks' checks at once, and count until they pass. */
const REFUSED_AT_ONE_SHOP: Allowance = { times: 90, minutes: 15 };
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

type Paying = Pick<Context, 'limits' | 'documents' | 'caller' | 'address'>;

const atShop = (shopkey: string, payer: string) => ({
  [`refused cards/${shopkey}/${payer}`]: REFUSED_AT_ONE_SHOP,
  [`refused cards/${shopkey}/${payer}/day`]: REFUSED_IN_A_DAY,
});

const everywhere = (payer: string) => ({ [`refused cards/${payer}`]: REFUSED_AT_ALL_SHOPS });

/** What a refused card counts under. Whoever has proved a phone number counts by that too, and not among all. */
async function countsOf(shopkey: string, context: Paying) {
  const payer = await payerOf(context);
  const phone = phoneOf(context.caller);
  const isOneOfAll = !phone && payer === context.address;
  const here = atShop(shopkey, payer);
  const ofAll = isOneOfAll ? { [`refused cards/${shopkey}/of all`]: REFUSED_OF_ALL } : {};
  const ofPhone = phone && { ...atShop(shopkey, phone), ...everywhere(phone) };
  return { here, ofAll, together: { ...here, ...everywhere(payer), ...ofPhone, ...ofAll } };
}

/** Has a card pay, unless too many were refused. */
export async function limitCards<Answer>(
  shopkey: string,
  context: Paying,
  pay: () => Promise<Answer>,
  isRefused: (answer: Answer) => boolean,
): Promise<Answer> {
  const { here, ofAll, together } = await countsOf(shopkey, context);
  return limitGuesses(context.limits, together, pay, {
    isRight: answer => !isRefused(answer),
    async whenUsedUp() {
      if (await isUsedUp(here, context)) return tellStaffDaily(shopkey, 'cards', TRIED_OUT, context);
      if (!(await isUsedUp(ofAll, context))) return;
      await tellStaffDaily(shopkey, 'cards-of-all', TRIED_OUT_FROM_EVERYWHERE, context);
      throw new PhoneNeeded();
    },
  });
}

/** A card counts as refused until its bank has checked the payer. By then he may have another address, or be signed in: give back what these name. */
export const refusalKeys = async (shopkey: string, context: Paying) => Object.keys((await countsOf(shopkey, context)).together);
