// Dates are of the form "2026-03-04", months "2026-03"; both on the shop's calendar.
import {
  dateAfter,
  localDate,
  periodIn,
  type Query,
  roundToCent,
  type Shop,
  shopClock,
  SMS_PRICE,
  SMS_SENDER,
  type SmsMessage,
  smsOutboxPath,
  toDate,
} from '#records';
import { dateText } from '#ui/date-text';

type Zoned = Pick<Shop, 'timeZoneId'>;

export interface SmsBalanceDay {
  /** "05 Dec 2026" */
  date: string;
  count: number;
  charge: number;
  contactAndTimestamp: (Pick<SmsMessage, 'type' | 'waitnum'> & {
    number: string;
    /** What the shop's clock showed. */
    createdDate: Date;
  })[];
}

export const chargeFor = (count: number) => roundToCent(count * SMS_PRICE);

/** Further calls and cancellations are free, as is what did not go out, and campaigns have a bill of their own. */
export const isCharged = ({ type, failure }: SmsMessage) => !failure && (!type || type === 'waitin' || type === 'call');

/** By their sender, which leaves out the tens of thousands that campaigns send under the shop's name. */
export function messagesOf(shopkey: string, shop: Zoned, first: string, last: string): Query<SmsMessage> {
  const { from, before } = periodIn(shop, first, last);
  return {
    collection: smsOutboxPath,
    where: [
      ['shopkey', '==', shopkey],
      ['from', '==', SMS_SENDER],
      ['createdDate', '>=', from],
      ['createdDate', '<', before],
    ],
    orderBy: ['createdDate'],
  };
}

/** A row for every day, also without messages; the newest first. */
export function getSmsBalanceDataByDay(messages: readonly SmsMessage[], shop: Zoned, first: string, last: string): SmsBalanceDay[] {
  const days = new Map<string, SmsBalanceDay['contactAndTimestamp']>();
  for (let date = last; date >= first; date = dateAfter(date, -1)) days.set(date, []);
  for (const { to, createdDate, type, waitnum } of messages) {
    const clock = shopClock(shop, toDate(createdDate));
    days.get(clock.text.slice(0, 10))?.push({ number: to, createdDate: localDate(clock), type, waitnum });
  }
  return [...days].map(([date, sent]) => ({
    date: dateText(new Date(`${date}T12:00`), 'dd MMM y'),
    count: sent.length,
    charge: chargeFor(sent.length),
    contactAndTimestamp: sent,
  }));
}
