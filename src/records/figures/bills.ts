// What one bill tells: the money taken, and what the counter took off or put on.
import {
  type Bill,
  type BillAdjust,
  type BillDocket,
  type DetailEntry,
  type OrderLine,
  OrderState,
  type PaidEntry,
  PROCESSING_FEE,
  roundToCent,
  type SalesFigures,
  type SubBill,
  sumOf,
  toDate,
} from '..';
import { adjustShare } from '../bills/total';
import { momentIn, numberIn, type Stored } from './reading';
import { noFigures } from './sum';

/** Older bills have them in small letters. A voucher counts nowhere. */
const TAKINGS: Partial<Record<string, 'todayCash' | 'todayCredit' | 'todayOnline' | 'todayGiftCard'>> = {
  Cash: 'todayCash',
  cash: 'todayCash',
  Card: 'todayCredit',
  card: 'todayCredit',
  AppPaid: 'todayOnline',
  GiftCard: 'todayGiftCard',
  giftcard: 'todayGiftCard',
};

type Origin = Omit<DetailEntry, 'amount' | 'type' | 'name'>;

/** The bill's own figures, and when its plates were ordered. Throws when it cannot be read. */
export function figuresOfBill({ data: bill }: Stored<Bill>) {
  const figures = noFigures();
  const docket: BillDocket | undefined = bill.tbldata?.[0];
  const isCancelled = !!bill.stateArr?.length && bill.stateArr.every(state => state === OrderState.cancelled);
  const counts = (part: SubBill) => !isCancelled && !!part.paydone && !!part.item;
  const splits = splitsOf(bill.data);
  const withOwnLines = new Set(splits.map(shares => shares.find(counts)));

  for (const part of bill.data) {
    const origin = originOf(bill, part);
    if (withOwnLines.has(part)) for (const line of standing(part.item)) addLineAdjustments(figures, line, origin);
    if (counts(part)) for (const entry of part.paid ?? []) addPayment(figures, entry, part, origin);
    else if (!part.paydone) figures.todayreceived += sumOf(part.paid, cashBack);
    for (const adjust of part.adjusttotal ?? []) addAdjustment(figures, adjust, part, origin, docket);
  }
  for (const line of standing(docket?.detail?.item)) addDocketLine(figures, line);

  const value = roundToCent(figures.todayCash + figures.todayCredit + figures.todayOnline);
  Object.assign(figures, { billCount: 1, highestBill: value, lowestBill: value, pax: Number(docket?.orderinfo?.pax) || 0 });
  const plates = splits.flatMap(([first]) => standing(first.item)).filter(line => line.plateitem);
  return {
    figures,
    at: toDate(docket?.orderinfo?.orderdate) ?? momentIn(bill.createdDate),
    plateTotal: plates.reduce((sum, line) => sum + (Number(line.total) || 0), 0),
  };
}

const standing = (lines: OrderLine[] | undefined) => (lines ?? []).filter(line => !line.canceled);

/** The sub-bills that list the same lines: the shares of an even split, and behind them what was paid before it. */
function splitsOf(parts: SubBill[]): SubBill[][] {
  const splits: SubBill[][] = [];
  let unshared = 0;
  for (const part of parts) {
    const isShare = (part.splitby ?? 1) > 1;
    const belongsToLast = splits.length > 0 && (isShare ? unshared > 1e-6 : part.carryout != null);
    if (belongsToLast) splits.at(-1)!.push(part);
    else splits.push([part]);
    unshared = isShare ? (belongsToLast ? unshared : 1) - 1 / part.splitby! : 0;
  }
  return splits;
}

function originOf({ createdDate, ordernoArr, orderkeyArr, tbldata }: Bill, { paid }: SubBill): Origin {
  const [first, ...others] = ordernoArr ?? [];
  return {
    paymethod: [...new Set((paid ?? []).flatMap(({ type }) => type ?? []))].sort(),
    createdDate,
    ordernoStr: first === undefined ? '####' : `#${first}${others.length ? `~(+${others.length})` : ''}`,
    ordertype: placeOf(tbldata?.[0]),
    orderkeyArr: orderkeyArr ?? [],
  };
}

function placeOf(docket: BillDocket | undefined): string {
  const pickup = docket?.orderinfo?.pickup;
  if (pickup !== 'dinein') return pickup === 'pickup' ? 'Takeaway' : pickup === 'delivery' ? 'Delivery' : '';
  const { tableName, tableno, tablewas, dineinno } = docket?.detail ?? {};
  const table = tableno ?? tablewas;
  return tableName || (table != null ? `Table.${table}` : `Dine-in${dineinno ? `.${dineinno}` : ''}`);
}

/** "Staff 10%", "$5" */
const textOf = ({ name, type, rate }: BillAdjust) =>
  `${name ? `${name} ` : ''}${type === '$' ? '$' : ''}${Math.abs(Number(rate)) || ''}${type === '%' ? '%' : ''}`;

function addLineAdjustments(figures: SalesFigures, line: OrderLine, origin: Origin) {
  for (const adjust of (line.adjust ?? []) as (BillAdjust & { refundReason?: string })[]) {
    const amount = numberIn(adjust.amount);
    const entry = { ...origin, amount, type: 'item' as const, name: [textOf(adjust), line.menuname].filter(Boolean).join(' / ') };
    if (amount > 0) {
      figures.itemsurcharge += amount;
      figures.itemsurchargeList.push(entry);
    } else if (amount < 0 && /refund/i.test(adjust.name)) {
      figures.itemrefund -= amount;
      figures.itemrefundList.push({ ...entry, name: [entry.name, adjust.refundReason].filter(Boolean).join(' ') });
      figures.count_itemrf++;
    } else if (amount < 0) {
      figures.itemdiscount -= amount;
      figures.itemdiscountList.push(entry);
      figures.count_itemdc++;
    }
  }
}

/** Cash that was given back before its bill was paid: the cash list has its way out, so the drawer must have its way in. */
const cashBack = ({ type, received, change, refunded }: PaidEntry) =>
  TAKINGS[type] === 'todayCash' ? Math.min(numberIn(received) - numberIn(change), numberIn(refunded)) : 0;

function addPayment(figures: SalesFigures, entry: PaidEntry, part: SubBill, origin: Origin) {
  const field = TAKINGS[entry.type];
  const [received, refunded] = [numberIn(entry.received), numberIn(entry.refunded)];
  // A tip that was given back counts as a payment and its refund, so the drawer agrees with the cash that went out.
  if (entry.tip && !refunded) return addTip(figures, received, field);
  if (!field) return;
  if (field === 'todayGiftCard') return void (figures.todayGiftCard += received - Math.min(received, refunded));

  const isCash = field === 'todayCash';
  const change = isCash ? numberIn(entry.change) : 0;
  const isFull = received <= refunded;
  // The fee was never the shop's. And `refunded` may include a tip, which has an entry of its own.
  const back = !refunded ? 0 : field === 'todayOnline' && isFull ? refunded - feeOn(part) : Math.min(received - change, refunded);
  figures[field] += received - change - back;
  figures.billTotal += received - change - (isCash ? 0 : back);
  if (isCash) {
    figures.todayreceived += received;
    figures.todaychanges += change;
  }
  if (!refunded) return;
  figures.billrefund += back;
  figures.billrefundList.push({ ...origin, amount: -back, type: isFull ? 'full' : 'partly', name: entry.refundReason ?? null });
}

const feeOn = ({ adjusttotal }: SubBill) => numberIn(adjusttotal?.findLast(({ name }) => name === PROCESSING_FEE)?.amount);

function addTip(figures: SalesFigures, tip: number, field: string | undefined) {
  figures.billtips += tip;
  if (field === 'todayCash') {
    figures.cashtips += tip;
    figures.cashtipCount++;
  } else if (field === 'todayCredit') {
    figures.cardtips += tip;
    figures.cardtipCount++;
  }
}

function addAdjustment(figures: SalesFigures, adjust: BillAdjust, part: SubBill, origin: Origin, docket: BillDocket | undefined) {
  const amount = numberIn(adjustShare(adjust, part));
  const entry = { ...origin, amount, type: 'bill' as const, name: textOf(adjust) };
  if (amount < 0) {
    const isShare = !!part.splitby && adjust.inherit === 'yes';
    figures.billdiscount -= amount;
    figures.billdiscountList.push({ ...entry, ...(isShare && { desc: docket?.orderinfo?.orderno, orderkey: origin.orderkeyArr[0] }) });
    figures.count_billdc++;
  } else if (adjust.name === PROCESSING_FEE) {
    figures.todayOnline -= amount;
    figures.billTotal -= amount;
  } else if (amount > 0) {
    figures.billsurcharge += amount;
    figures.billsurchargeList.push(entry);
  }
}

function addDocketLine(figures: SalesFigures, { gstfree, plateitem, menukey, menuname, platecolor, ...line }: OrderLine) {
  const [total, count] = [Number(line.total) || 0, Number(line.quantity) || 0];
  if (gstfree) figures.gstfreeAmount += total;
  if (plateitem) figures.platenames.push({ menukey: menukey ?? null, menuname, category: 'Plate Item', total, count, platecolor });
}
