import { inCents, lastDayOf, monthAfter } from '#records';
import type { Spending, Visitor } from '#records/campaign';

/** Dollars; both bounds belong to it. */
interface SpendRange {
  value: string;
  label: string;
  start: number;
  end: number;
}

const STEPS = [0, 30, 50, 70, 100, 150, 200, 300, 500];

export const tableOrderSpendOptions: SpendRange[] = [
  { value: '0', label: '$0', start: 0, end: 0 },
  ...STEPS.slice(1).map((end, at) => ({ value: String(at + 1), label: `$${STEPS[at]} ~ $${end}`, start: STEPS[at], end })),
  { value: '9', label: 'More than $500', start: 500, end: Infinity },
  { value: 'btnMore50', label: 'More than $50', start: 50, end: Infinity },
  { value: 'btnMore100', label: 'More than $100', start: 100, end: Infinity },
  { value: 'btnLess100', label: 'Less than $100', start: 0, end: 100 },
];

interface Period {
  from: Date;
  before: Date;
}

/** A day that the earlier month lacks becomes its last. */
export function monthsBefore(date: string, months: number): string {
  const month = monthAfter(date.slice(0, 7), -months);
  return [month + date.slice(7), lastDayOf(month)].sort()[0];
}

const liesIn = ({ from, before }: Period, time: number) => time >= from.getTime() && time < before.getTime();

/** The numbers of those whose last visit lies in the period, each once. */
export const visitorsIn = (visitors: readonly Visitor[], period: Period) => [
  ...new Set(visitors.filter(({ contact, lastVisit }) => contact && liesIn(period, lastVisit)).map(({ contact }) => contact)),
];

/** Of the contacts, those whose orders in the period add up to an amount in the range. */
export function whoSpent(contacts: string[], spendings: readonly Spending[], period: Period, { start, end }: SpendRange): string[] {
  const cents = new Map<string, number>();
  for (const { contact, orderDate, amount } of spendings) {
    if (liesIn(period, orderDate)) cents.set(contact, (cents.get(contact) ?? 0) + inCents(amount));
  }
  return contacts.filter(contact => {
    const spent = (cents.get(contact) ?? 0) / 100;
    return spent >= start && spent <= end;
  });
}
