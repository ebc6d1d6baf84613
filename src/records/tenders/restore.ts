// A saved bill, brought up to date with what the table has ordered since.
import type { BillAdjust, BillDocket, PaidEntry, SubBill } from '../bill';
import { counterPricesOf, isCounterLine, isSameOrder, overpaidOn, unitKey, withCounterPrices, withPaidCheck, withTotals } from '../bills';
import type { OrderLine } from '../cart';
import { deepCopy, isEqual } from '../copy';
import { activeLines } from '../lines';
import type { PlateItem } from '../menu-item';
import { roundToCent, sumOf } from '../money';
import { plateCount, servedOn, withPlatesCounted } from './counter-lines';
import { asOrdered, isShare, paymentsOf, sharesItsLines, withoutMarks } from './parts';
import { type Exemptions, isChargedFee, isSameTerm, lessShares, newSubBill, onLines, repriced } from './percentages';

/** The sub-bills as they were saved, and the lines of the docket that they were made of. */
export interface EarlierBill {
  lines: OrderLine[];
  bills: SubBill[];
}

const hasPayments = (bill: SubBill) => !!bill.paid?.length;

/** Storing drops the fields without a value, and changes their order. A shop can have hundreds on a bill, so they are compared as texts. */
const asStored = (entry: PaidEntry) =>
  JSON.stringify(entry, (_, value: unknown) =>
    value && typeof value === 'object' && !Array.isArray(value)
      ? Object.fromEntries(Object.entries(value).sort(([one], [other]) => (one < other ? -1 : 1)))
      : value,
  );

export function haveSamePayments(one: SubBill[], other: SubBill[]) {
  const [own, others] = [one, other].map(bills => paymentsOf(bills).map(asStored));
  const all = new Set([...own, ...others]).size;
  return own.length === others.length && all === new Set(own).size && all === new Set(others).size;
}

/** Without what came and went with the payments. */
const totalsAsAdjusted = (bills: SubBill[]) =>
  bills.map(bill => {
    const fees = bill.adjusttotal?.filter(adjust => isChargedFee(bill, adjust));
    return roundToCent(bill.total + (bill.refundedFromTotal ?? 0) - sumOf(fees, fee => fee.amount));
  });

export const haveSamePrices = (one: SubBill[], other: SubBill[]) => isEqual(totalsAsAdjusted(one), totalsAsAdjusted(other));

/** The docket's lines with the prices, plates and extra charges of the earlier bill. */
export function restoredLines(earlier: EarlierBill, { orderinfo, detail }: BillDocket) {
  const lines = [
    ...earlier.lines
      .filter(({ recounted }) => recounted)
      .reduce(withRecounted, withCounterPrices(asOrdered(detail.item), counterPricesOf(earlier.lines))),
    ...earlier.lines.filter(isCounterLine),
  ];
  return orderinfo.pickup === 'pickup' ? withPlatesOfNews(lines, earlier.lines) : lines;
}

/** Nobody counts the plates of what is taken away: they come and go with their dishes, and those that were keyed in with their lines. */
function withPlatesOfNews(lines: OrderLine[], before: OrderLine[]) {
  const orderedOn = (order: OrderLine[], plate: PlateItem) =>
    servedOn(order, plate) + sumOf(order, line => (line.recounted && line.menukey === plate.key ? line.quantity : 0));
  const plates = new Map([...before, ...lines].flatMap(({ selectedPlate }) => (selectedPlate ? [[selectedPlate.key, selectedPlate]] : [])));
  return [...plates.values()].reduce((counted, plate) => {
    const more = orderedOn(lines, plate) - orderedOn(before, plate);
    return more ? withPlatesCounted(counted, plate, Math.max(plateCount(counted, plate) + more, 0)) : counted;
  }, lines);
}

/** Plates that were ordered after the till has counted them come on top. */
function withRecounted(lines: OrderLine[], { menukey, quantity }: OrderLine): OrderLine[] {
  let left = quantity;
  return lines.flatMap(line => {
    const units = line.plateitem && line.menukey === menukey && !line.recounted ? Math.min(left, line.quantity) : 0;
    if (!units) return line;
    left -= units;
    const total = roundToCent((line.total * units) / line.quantity);
    const rest = { ...line, quantity: line.quantity - units, total: roundToCent(line.total - total) };
    return [{ ...line, quantity: units, total, recounted: true }, ...(rest.quantity ? [rest] : [])];
  });
}

/**
 * While the order is the same, the bill comes back as it was. Otherwise the parts that somebody has paid on stay, and all
 * else becomes one main sub-bill. No payment is ever left out: that of a part which no longer fits goes to the main one.
 */
export function restoredBill(earlier: EarlierBill, docket: BillDocket, exemptions: Exemptions): SubBill[] {
  if (isSameOrder(earlier.lines, docket.detail.item)) return deepCopy(earlier.bills).map(withoutMarks).map(withPaidCheck);
  return rebuiltBill(earlier, docket, exemptions);
}

/** `mayStay` tells which of the parts that somebody has paid on remain parts. */
export function rebuiltBill(
  earlier: EarlierBill,
  docket: BillDocket,
  exemptions: Exemptions,
  mayStay: (bill: SubBill) => boolean = () => true,
): SubBill[] {
  const saved = deepCopy(earlier.bills).map(withoutMarks);
  let open = deepCopy(activeLines(restoredLines(earlier, docket)).filter(line => !line.recounted));
  const bills = open.some(hasOwnRate) ? saved.map(withOwnRates) : saved;
  const kept = bills.filter((bill, at) => {
    if (!hasPayments(bill) || !mayStay(bill)) return false;
    if (sharesItsLines(bill)) return at > 0 || isShare(bill);
    const left = bill.separated && withoutUnits(open, bill.item);
    if (left) open = left;
    return !!left;
  });
  const shares = kept.filter(sharesItsLines);
  const dissolved = bills.filter(bill => !kept.includes(bill));

  const { ofWhole, ofPart } = termsWithin(bills, dissolved);
  const lines = withLineAdjustments(open, [...dissolved.map(bill => onLines(bill, ofPart(bill), exemptions)), ...shares]);
  const whole = repriced(withTerms(ofWhole, newSubBill(lines, docket.orderinfo.surcharge, exemptions)), exemptions);
  const main = withPaymentsOf(dissolved, shares.length ? lessShares(whole, shares) : whole);
  // Shares of a dish that was cancelled would stay due, and nobody would hear of money that is too much.
  if (shares.length && [main, ...kept].some(part => part.total < 0 || overpaidOn(part)))
    return rebuiltBill(earlier, docket, exemptions, bill => mayStay(bill) && !sharesItsLines(bill));
  const isNeeded = main.item.length > 0 || hasPayments(main) || !kept.length;
  return [...(isNeeded ? [main] : []), ...kept].map(withPaidCheck);
}

const hasOwnRate = ({ surcharge }: OrderLine) => surcharge !== undefined;

/** As ordered at one surcharge, to be joined by what was ordered at another. */
function withOwnRates(bill: SubBill): SubBill {
  const rate = Number(bill.adjusttotal?.find(({ auto, ownLines }) => auto && !ownLines)?.rate) || 0;
  return { ...bill, item: bill.item.map(line => (hasOwnRate(line) || isCounterLine(line) ? line : { ...line, surcharge: rate })) };
}

/** The sub-bill with the tenders of others too, and with the card fees that go with these. */
export function withPaymentsOf(others: SubBill[], bill: SubBill): SubBill {
  const paying = others.filter(hasPayments);
  if (!paying.length) return bill;
  const fees = paying.flatMap(other => other.adjusttotal?.filter(adjust => isChargedFee(other, adjust)) ?? []);
  const rounding = sumOf([bill, ...paying], part => part.rounding ?? 0);
  return withTotals({
    ...bill,
    paid: paymentsOf([bill, ...paying]),
    ...(fees.length && { adjusttotal: [...(bill.adjusttotal ?? []), ...fees] }),
    ...(rounding && { rounding }),
  });
}

/** The lines less the units of `taken`; nothing unless all of them are there. */
function withoutUnits(lines: OrderLine[], taken: OrderLine[]): OrderLine[] | undefined {
  let left = lines;
  for (const line of activeLines(taken)) {
    const alike = left.filter(other => unitKey(other) === unitKey(line));
    let missing = line.quantity;
    // Of two equal combos, the one that it was cut from; of two dishes ordered at different surcharges, that of its own.
    const likeness = ({ sepKey, surcharge }: OrderLine) => 2 * Number(surcharge === line.surcharge) + Number(sepKey === line.sepKey);
    for (const source of alike.toSorted((a, b) => likeness(b) - likeness(a))) {
      const units = Math.min(missing, source.quantity);
      const total = roundToCent(source.total - (line.total * units) / (line.quantity || 1));
      const rest = units < source.quantity ? [{ ...source, quantity: source.quantity - units, total }] : [];
      left = left.flatMap(other => (other === source ? rest : other));
      if (!(missing -= units)) break;
    }
    if (missing) return undefined;
  }
  return left;
}

/** Units that had a discount or charge of their own get it back. Shares all list the same lines, which count once. */
function withLineAdjustments(lines: OrderLine[], bills: SubBill[]): OrderLine[] {
  const isRepeated = (bill: SubBill, at: number) =>
    sharesItsLines(bill) && bills.slice(0, at).some(other => sharesItsLines(other) && isEqual(other.item, bill.item));
  const adjusted: OrderLine[] = [];
  let plain = lines;
  for (const line of bills.flatMap((bill, at) => (isRepeated(bill, at) ? [] : bill.item))) {
    const left = line.adjust?.length && withoutUnits(plain, [line]);
    if (!left) continue;
    plain = left;
    adjusted.push(line);
  }
  return [...adjusted, ...plain];
}

/** The discounts and charges that held for the whole of `first`. The order's own surcharge is the one that holds now. */
export function termsOf(first: SubBill): BillAdjust[] {
  const holds = (adjust: BillAdjust) => !adjust.auto && !isChargedFee(first, adjust) && (!isShare(first) || adjust.inherit === 'yes');
  return first.adjusttotal?.filter(holds).map(adjust => ({ ...adjust, inherit: '' })) ?? [];
}

/** What the dissolved parts were given holds for the whole again. Only a percentage that one part had for itself stays with its dishes. */
function termsWithin(bills: SubBill[], dissolved: SubBill[]) {
  if (bills.some(sharesItsLines)) return { ofWhole: termsOf(bills[0]), ofPart: () => [] };
  const isOwn = (terms: BillAdjust) => terms.type === '%' && !bills.every(bill => termsOf(bill).some(other => isSameTerm(other, terms)));
  const ofWhole = dissolved.flatMap((bill, at) => termsOf(bill).filter(terms => !isOwn(terms) && (!at || terms.type === '$')));
  return { ofWhole, ofPart: (bill: SubBill) => termsOf(bill).filter(isOwn) };
}

function withTerms(terms: BillAdjust[], bill: SubBill): SubBill {
  return terms.length ? { ...bill, adjusttotal: [...(bill.adjusttotal ?? []), ...terms] } : bill;
}
