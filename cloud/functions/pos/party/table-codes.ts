import { earlierCodes, MINUTE_MS, newCartKey, newTableCode, type TableOrderCode, tableCodePath } from '#records';
import { serverTime, type Transaction } from '../../documents';
import { MOST_MERGED } from './merged-tables';
import { type Departure, isLater } from './seating';

const codesOf = (transaction: Transaction, shopkey: string, tables: number[]) =>
  Promise.all(
    tables.map(async table => {
      const path = tableCodePath(shopkey, table);
      return { path, ...(await transaction.get(path)) };
    }),
  );

/** Guests who have been served all may go home now, and must not order from there. */
export async function renewServedCodes(transaction: Transaction, { shopkey, leftAfter }: Departure, tables: number[]) {
  const codes = await codesOf(transaction, shopkey, tables);
  // What those who sit on have put into their shared cart is still theirs, so `renewedDate` stays.
  const dates = { renewedDate: undefined, servedDate: leftAfter };
  const earlier = earlierCodes(codes);
  for (const { path } of codes) transaction.merge(path, { ...newTableCode(serverTime()), ...dates, earlier });
}

export async function endCodes(transaction: Transaction, departure: Departure, tables: number[], isTaken: boolean) {
  const { shopkey, leftAfter, movedTo } = departure;
  const codes = await codesOf(transaction, shopkey, tables);
  const [target] = movedTo === null ? [] : await codesOf(transaction, shopkey, [movedTo]);
  return () => {
    if (target) transaction.merge(target.path, { movedHere: codesAlong(codes, target, leftAfter) });
    const earlier = earlierCodes(codes);
    // Guests who have ordered by the present code keep it.
    for (const { path } of codes.filter(({ renewedDate }) => !isLater(renewedDate, leftAfter)))
      transaction.merge(path, isTaken ? { renewedDate: leftAfter, cartKey: newCartKey() } : { ...newTableCode(serverTime()), earlier });
  };
}

/** Guests who move go on ordering by the code that they know. */
function codesAlong(left: TableOrderCode[], target: TableOrderCode, leftAfter: Date) {
  // Each of their dockets comes by here, and the first has renewed the code: nobody knows the new one.
  const isTold = ({ renewedDate }: TableOrderCode) => !isLater(renewedDate, new Date(leftAfter.getTime() - MINUTE_MS));
  const known = left.flatMap(code => [...(isTold(code) ? [code.pwd] : []), ...(code.movedHere ?? [])]);
  return [...new Set([...known, ...(target.movedHere ?? [])])].flatMap(code => code ?? []).slice(0, MOST_MERGED);
}

/** Guests who go back from a table where others sit take along the codes that they had brought there. */
export async function takeCodesBack(transaction: Transaction, shopkey: string, from: number, to: number) {
  const [present, own] = await codesOf(transaction, shopkey, [from, to]);
  const [brought, others] = [true, false].map(isOwn => present.movedHere?.filter(code => earlierCodes([own]).includes(code) === isOwn));
  if (!brought?.length) return;
  transaction.merge(own.path, { movedHere: brought });
  transaction.merge(present.path, { movedHere: others });
}
