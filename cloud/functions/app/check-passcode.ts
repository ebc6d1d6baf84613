import { tableCodePath, tableNumber, type TableOrderCode, toDate } from '#records';
import { opensTable } from '#records/sale';
import type { Documents } from '../documents';
import type { Allowance, CloudFunction, Context, Resources } from '../function';
import { limitGuesses } from '../guesses';
import { mergedInto } from '../pos/party/merged-tables';
import { isTablePass, newTablePass } from './table-pass';

/** At this pace, trying all codes of four digits takes a week. */
const WRONG_CODES: Allowance = { times: 5, minutes: 5 };
/** Of all addresses together. One alone must not be able to keep a table's guests from ordering. */
const WRONG_CODES_AT_TABLE: Allowance = { times: 50, minutes: 5 };
/**
 * Of one address at all tables of a shop, as a few tries at each of many tables would soon find a code. At this pace it takes three days. A full
 * restaurant on one Wi-Fi has fewer typos. Whoever uses this up there keeps those from ordering who have not entered their code yet, so it must
 * not be for long.
 */
const WRONG_CODES_AT_SHOP: Allowance = { times: 20, minutes: 10 };

/**
 * Checks the order code of a table for guests, who may not read it. Whoever has it also learns since when it is valid, in milliseconds,
 * and gets the key of the table's shared cart and a pass for its orders. The shop's own codes are its members', who read them.
 */
export const checkPasscode: CloudFunction = {
  async call(input, context) {
    const [shopkey, tableno, code] = [input.id('shopkey'), input.number('tableno', 0, 1e9), input.optionalText('code', 100)];
    if (!(await isTableCode(shopkey, tableno, code, { ...context, pass: input.optionalText('pass', 100) }))) return { ok: false };
    const { renewedDate, cartKey } = (await context.documents.get(tableCodePath(shopkey, tableno))) ?? {};
    const pass = await newTablePass(shopkey, tableno, context);
    return { ok: true, since: toDate(renewedDate)?.getTime(), cartKey: cartKey ?? undefined, pass };
  },
};

/** Who asks for a table; an order that a device has written itself comes from no address. The pass is that of a code that was entered before. */
export type TableGuest = Resources & Partial<Pick<Context, 'address'>> & { pass?: string };

/** Codes that are asked about and codes that come with an order count against the same limits. */
export async function isTableCode(shopkey: string, tableno: number, code: string | undefined, guest: TableGuest) {
  const { documents, limits, address, pass = '' } = guest;
  const stored = await documents.get(tableCodePath(shopkey, tableno));
  const table = `passcode/${shopkey}/table/${tableno}`;
  const since = Math.max(...[stored?.renewedDate, stored?.servedDate].map(date => Number(toDate(date) ?? 0)));
  const counts: Record<string, Allowance> = (await isTablePass(pass, shopkey, tableno, since, guest))
    ? { [`${table}/party`]: WRONG_CODES_AT_TABLE }
    : {
        [`${table}/${address}`]: WRONG_CODES,
        [table]: WRONG_CODES_AT_TABLE,
        [`passcode/${shopkey}/${address}`]: WRONG_CODES_AT_SHOP,
      };
  return limitGuesses(limits, counts, async () => opensFor(stored, code) || (await opensMerged(shopkey, tableno, code, documents)), {
    // An earlier code is no wrong guess, as phones still send it. But its party may order by it at another table: it counts until it is judged.
    isRight: opens => opens || !!stored?.earlier?.some(pwd => opensTable({ pwd }, code)),
  });
}

const opensFor = (stored: TableOrderCode | undefined, code: string | undefined) =>
  [stored?.pwd, ...(stored?.movedHere ?? [])].some(pwd => opensTable({ pwd }, code));

/** Guests at a table that staff have put to this one have the code that lies there. */
async function opensMerged(shopkey: string, tableno: number, code: string | undefined, documents: Documents) {
  const links = await documents.list(mergedInto(shopkey, tableno));
  const tables = new Set(links.flatMap(({ data }) => tableNumber(data.do) ?? []));
  const codes = await Promise.all(Array.from(tables, table => documents.get(tableCodePath(shopkey, table))));
  return codes.some(stored => opensFor(stored, code));
}
