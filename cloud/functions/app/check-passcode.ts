import { type ShopCodes, shopCodesPath, shopPath, tableCodePath, toDate } from '#records';
import { opensTable } from '#records/sale';
import { notFound } from '../../errors';
import { isMemberOf, uidOf } from '../access';
import type { Allowance, CloudFunction, Context, Resources } from '../function';
import { limitGuesses } from '../guesses';

const SHOP_CODES = ['password_manage', 'password_clearbill', 'unlockcode'] as const;

/** At this pace, trying all codes of four digits takes a week. */
const WRONG_CODES: Allowance = { times: 5, minutes: 5 };
/** Of one address. A shop's own codes stay the same for years, and at this pace trying them all takes more than half of one. */
const WRONG_CODES_IN_A_DAY: Allowance = { times: 50, minutes: 24 * 60 };
/** Of all strangers together. A machine with a network of its own has hundreds of addresses, and had tried all codes within the hour. */
const WRONG_CODES_OF_STRANGERS: Allowance = { times: 300, minutes: 24 * 60 };
/** Of all addresses together. One alone must not be able to keep a table's guests from ordering. */
const WRONG_CODES_AT_TABLE: Allowance = { times: 50, minutes: 5 };

/**
 * Checks one of a shop's codes, or with the kind "table" the order code of `tableno`, for a device that may not read them.
 * Whoever has the table's code also learns since when it is valid, in milliseconds, and the key of the table's shared cart.
 */
export const checkPasscode: CloudFunction = {
  async call(input, context) {
    const [shopkey, kind, code] = [
      input.id('shopkey'),
      input.oneOf('kind', [...SHOP_CODES, 'table']),
      input.optionalText('code', 100) ?? '',
    ];
    const shop = await context.documents.get(shopPath(shopkey));
    if (!shop) throw notFound('There is no such shop.');
    if (kind === 'table') {
      const tableno = input.number('tableno', 0, 1e9);
      if (!(await isTableCode(shopkey, tableno, code, context))) return { ok: false };
      const { renewedDate, cartKey } = (await context.documents.get(tableCodePath(shopkey, tableno))) ?? {};
      return { ok: true, since: toDate(renewedDate)?.getTime(), cartKey: cartKey ?? undefined };
    }

    // A shop without that code takes the empty text.
    const right = String((await context.documents.get(shopCodesPath(shopkey)))?.[kind] ?? (shop as ShopCodes)[kind] ?? '');
    // Staff also type it into a guest's phone, so anybody may ask; but no single guesser elsewhere keeps them out.
    const isMember = isMemberOf(shop, uidOf(context));
    const codeName = `passcode/${shopkey}/${kind}`;
    const guesser = `${codeName}/${isMember ? uidOf(context) : context.address}`;
    const ofStrangers = { [`${guesser}/day`]: WRONG_CODES_IN_A_DAY, [`${codeName}/day`]: WRONG_CODES_OF_STRANGERS };
    const counts = { [guesser]: WRONG_CODES, ...(!isMember && ofStrangers) };
    return { ok: await limitGuesses(context.limits, counts, () => code === right) };
  },
};

/** Who asks for a table; an order that a device has written itself comes from no address. */
export type TableGuest = Resources & Partial<Pick<Context, 'address'>>;

/** Codes that are asked about and codes that come with an order count against the same limits. */
export async function isTableCode(shopkey: string, tableno: number, code: string | undefined, { documents, limits, address }: TableGuest) {
  const stored = await documents.get(tableCodePath(shopkey, tableno));
  const table = `passcode/${shopkey}/table/${tableno}`;
  return limitGuesses(limits, { [`${table}/${address}`]: WRONG_CODES, [table]: WRONG_CODES_AT_TABLE }, () => opensTable(stored, code));
}
