import { tableCodePath, tableNumber, type TableOrderCode, toDate } from '#records';
import { opensTable } from '#records/sale';
import type { Documents } from '../documents';
import type { CloudFunction, Context, Resources } from '../function';
import { mergedInto } from '../pos/party/merged-tables';
import { isTablePass, newTablePass } from './table-pass';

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

/** Who asks for a table; an order that a device has written itself comes from no address, and has no code. The pass is that of a code that was entered before. */
export type TableGuest = Resources & Partial<Pick<Context, 'address'>> & { pass?: string };

/** Codes that are asked about and codes that come with an order count together. Whoever has a pass knows the code, so others' guesses shut no party out. */
export async function isTableCode(shopkey: string, tableno: number, code: string | undefined, guest: TableGuest) {
  if (!code) return false;
  const { documents, limits, address = '', pass = '' } = guest;
  const stored = await documents.get(tableCodePath(shopkey, tableno));
  const judge = async () => opensFor(stored, code) || (await opensMerged(shopkey, tableno, code, documents));
  const since = Math.max(...[stored?.renewedDate, stored?.servedDate].map(date => Number(toDate(date) ?? 0)));
  if (await isTablePass(pass, shopkey, tableno, since, guest)) return judge();
  // An earlier code is no wrong guess, as phones still send it.
  const isRight = (opens: boolean) => opens || !!stored?.earlier?.some(pwd => opensTable({ pwd }, code));
  return limits.guess('wrong table codes', shopkey, address, judge, isRight);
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
