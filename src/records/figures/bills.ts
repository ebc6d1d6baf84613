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
  type SalesFigures,
  type SubBill,
  sumOf,
  type Takings,
  toDate,
} from '..';
import { billPlace, ordernoText } from '../bills/heading';
import { kindOf } from '../bills/tender-types';
import { adjustShare } from '../bills/total';
import { momentIn, numberIn, type Stored } from './reading';
import { noFigures } from './sum';
import { netSales } from './totals';

/** What all entries of a sub-bill say alike. */
type Origin = Omit<DetailEntry, 'amount' | 'type' | 'name'>;

/** The bill's own figures, what its plates came to, and when they were ordered. Throws when it cannot be read. */
export function figuresOfBill({ data: bill }: Stored<Bill>) {
  const figures = noFigures();
  const docket: BillDocket | undefined = bill.tbldata?.[0];
  const isCancelled = !!bill.stateArr?.length && bill.stateArr.every(state => state === OrderState.cancelled);
  const counts = (part: SubBill) => !isCancelled && !!part.paydone && !!part.item;

  for (const part of bill.data) {
    const origin = originOf(bill, part);
    if (counts(part)) {
      for (const payment of part.paid ?? []) addPayment(figures, payment, part, origin);
    } else figures.todayreceived += sumOf(part.paid, entry => (isCancelled || entry.tip ? cashBack(entry) : cashIn(entry)));
    for (const adjust of part.adjusttotal ?? []) addAdjustment(figures, adjust, part, origin, docket);
  }

  // The lines of a split bill stand on each of its shares, and count once.
  const groups = groupsOfSameLines(bill.data);
  for (const part of groups.flatMap(parts => parts.find(counts) ?? [])) {
    const origin = originOf(bill, part);
    for (const line of standing(part.item)) addLineAdjustments(figures, line, origin);
  }
  for (const line of standing(docket?.detail?.item)) addDocketLine(figures, line);

  figures.billCount = 1;
  figures.highestBill = figures.lowestBill = netSales(figures);
  figures.pax = Number(docket?.orderinfo?.pax) || 0;
  const plates = groups.flatMap(([first]) => standing(first.item)).filter(line => line.plateitem);
  return {
    figures,
    at: toDate(docket?.orderinfo?.orderdate) ?? momentIn(bill.createdDate),
    plateTotal: plates.reduce((sum, line) => sum + (Number(line.total) || 0), 0),
  };
}

const standing = (lines: OrderLine[] | undefined) => (lines ?? []).filter(line => !line.canceled);

/**
 * Each share of an even split lists all lines of what was split, and so does the sub-bill of what had been paid before, which
 * stands behind them. Any other sub-bill is a group by itself.
 */
function groupsOfSameLines(parts: SubBill[]): SubBill[][] {
  const groups: SubBill[][] = [];
  /** How much of the latest split its shares have yet to make up. They may differ, as a share can be split again. */
  let missing = 0;
  for (const part of parts) {
    const isShare = (part.splitby ?? 1) > 1;
    const joins = groups.length > 0 && (isShare ? missing > 1e-6 : part.carryout != null);
    if (!joins) {
      groups.push([]);
      missing = isShare ? 1 : 0;
    }
    groups.at(-1)!.push(part);
    if (isShare) missing -= 1 / part.splitby!;
  }
  return groups;
}

const originOf = (bill: Bill, { paid }: SubBill): Origin => ({
  paymethod: [...new Set((paid ?? []).flatMap(({ type }) => type ?? []))].sort(),
  createdDate: bill.createdDate,
  ordernoStr: ordernoText(bill),
  ordertype: billPlace(bill),
  orderkeyArr: bill.orderkeyArr ?? [],
});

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

/** Cash that was taken, and is no sale yet. It lies in the drawer. */
const cashIn = (entry: PaidEntry) => (kindOf(entry)?.takings === 'todayCash' ? numberIn(entry.received) - numberIn(entry.change) : 0);

/** Of a tip, or for a cancelled order, only what was given back: the cash list has its way out, so the drawer must have its way in. */
const cashBack = (entry: PaidEntry) => Math.min(cashIn(entry), numberIn(entry.refunded));

function addPayment(figures: SalesFigures, payment: PaidEntry, part: SubBill, origin: Origin) {
  const takings = kindOf(payment)?.takings;
  // What had been paid beyond the bill was no sale, and giving it back no refund of one. Only the drawer has it in and out.
  const surplus = payment.tip ? 0 : numberIn(payment.refundedSurplus);
  const refunded = numberIn(payment.refunded) - surplus;
  // What was given back of a tip counts as a payment and its refund, so the drawer agrees with the cash that went out.
  const tip = payment.tip && !payment.fullRefunded ? numberIn(payment.received) - refunded : 0;
  if (tip) addTip(figures, tip, takings);
  if (payment.tip && !refunded) return;
  const received = numberIn(payment.received) - surplus - tip;
  if (!takings) return;
  if (takings === 'todayGiftCard') return void (figures.todayGiftCard += received - Math.min(received, refunded));

  const change = takings === 'todayCash' ? numberIn(payment.change) : 0;
  const taken = received - change;
  let givenBack = 0;
  if (refunded) {
    const isFull = received <= refunded;
    // `refunded` may include a tip, which has a payment of its own.
    givenBack = takings === 'todayOnline' && isFull ? refunded - feeOn(part) : Math.min(taken, refunded);
    figures.billrefund += givenBack;
    figures.billrefundList.push({ ...origin, amount: -givenBack, type: isFull ? 'full' : 'partly', name: payment.refundReason ?? null });
  }

  figures[takings] += taken - givenBack;
  if (takings === 'todayCash') {
    figures.billTotal += taken;
    figures.todayreceived += received + surplus;
    figures.todaychanges += change;
  } else figures.billTotal += taken - givenBack;
}

/** What guests pay on top online. It never was the shop's. */
const feeOn = ({ adjusttotal }: SubBill) => numberIn(adjusttotal?.findLast(({ name }) => name === PROCESSING_FEE)?.amount);

function addTip(figures: SalesFigures, tip: number, takings: Takings | null | undefined) {
  figures.billtips += tip;
  if (takings === 'todayCash') {
    figures.cashtips += tip;
    figures.cashtipCount++;
  } else if (takings === 'todayCredit') {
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

function addDocketLine(figures: SalesFigures, line: OrderLine) {
  const total = Number(line.total) || 0;
  if (line.gstfree) figures.gstfreeAmount += total;
  if (!line.plateitem || line.recounted) return;
  const { menukey = null, menuname, platecolor } = line;
  figures.platenames.push({ menukey, menuname, category: 'Plate Item', total, count: Number(line.quantity) || 0, platecolor });
}
