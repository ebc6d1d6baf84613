// Three weeks of a shop that is paid out by the day. Only the first start stores them.
import {
  dateAfter,
  dateIn,
  momentOf,
  type PayoutEvent,
  type PayoutStatement,
  payoutStatementsPath,
  type Shop,
  wallClock,
  withZone,
} from '#records';
import { daysPaidOn, netPayout, platformDayStart, settle } from '#records/payouts';
import type { Documents } from '../firestore/documents';
import { payoutEvent, payoutEventPath } from '../functions/payouts';
import { tradeOn, traderOf } from './past-trade';
import { tills } from './till';

/**
 * Counts the full days before today; today is added as one more date below.
 */
const DAYS = 21;
const PAYMENTS_A_DAY = 18;
const { key: shopkey, name } = tills.prepay;

/** Mostly at the terminal, some in the app, one keyed in; the eighth is refunded. */
function eventsOf(trade: ReturnType<typeof tradeOn>): PayoutEvent[] {
  return trade.flatMap(({ orderdate, order: { orderinfo } }, turn) => {
    // The reference joins the minute of the sale with its turn, so two sales in the same minute
    // still differ.
    const [reference, isInApp] = [`PSP${orderdate.getTime() / 60_000}${turn}`, orderinfo.paid === 'app-paid'];
    // Amounts are whole cents, and an app payment is 3% higher: a total of 20 becomes 2060 in the
    // app and 2000 at the terminal.
    const cents = Math.round(orderinfo.ordertotal * (isInApp ? 103 : 100));
    const payment: PayoutEvent = {
      ...payoutEvent('AUTHORISATION', reference, cents, orderdate),
      merchantReference: turn === 3 ? shopkey : orderinfo.orderno,
      paymentMethod: ['visa', 'mc', 'visa_applepay'][turn % 3],
      additionalData: {
        'metadata.eftPay': String(!isInApp),
        'metadata.rate': '4.5@3',
        merchantOrderReference: reference,
        issuerCountry: 'AU',
        cardSummary: orderinfo.orderno.slice(-4),
      },
    };
    // Refunded in full, five minutes after the sale.
    const refund = payoutEvent('REFUND', `${reference}R`, cents, new Date(orderdate.getTime() + 5 * 60_000));
    // The refund copies the payment, then its own fields win, so it keeps the card details and
    // points back through `originalReference`.
    return turn === 7 ? [payment, { ...payment, ...refund, originalReference: reference }] : payment;
  });
}

export async function seedPastPayouts(documents: Documents, now = new Date()) {
  // Updated before the shop is read, so that the copy used below already has this setting. The
  // shop must be stored by then.
  documents.update(`list/${shopkey}`, { 'EFTPOS.toMerchantBank': true });
  const shop = withZone(documents.get<Shop>(`list/${shopkey}`)!);
  const trader = traderOf(documents, shopkey, name);
  const today = dateIn(shop, now);
  // Gives 22 dates, oldest first, from 21 days ago up to today.
  const dates = Array.from({ length: DAYS + 1 }, (_, day) => dateAfter(today, day - DAYS));
  const trade = dates.flatMap(date =>
    eventsOf(tradeOn(momentOf(shop, `${date}T00:00`), PAYMENTS_A_DAY, trader).filter(sale => sale.orderdate < now)),
  );
  // Settled once for the whole period; each statement then picks its own events.
  const settled = await settle(trade, shop, async () => undefined);

  documents.batch(batch => {
    for (const event of trade) batch.set(payoutEventPath(shopkey, event.pspReference), event);
    // Skipping three dates leaves the first statement up to three earlier days of sales to draw
    // on.
    for (const date of dates.slice(3)) {
      const days = daysPaidOn(wallClock(`${date}T00:00`).weekday);
      const [from, until] = [platformDayStart(shop, dateAfter(date, -days)), platformDayStart(shop, date)];
      // The start is included and the end is not, so an event on the boundary counts only towards
      // the later span.
      const value = netPayout(settled.filter(({ event }) => event.eventDate >= from && event.eventDate < until));
      const made = momentOf(shop, `${date}T17:15`);
      const accountHolder = { description: `${name}##${shopkey}##4821` };
      const statement: PayoutStatement = {
        data: { creationDate: made.toISOString(), transactionId: date, amount: { value }, accountHolder },
      };
      // A date that pays out no days gets no statement, nor does one whose payout time of 17:15 is
      // still to come.
      if (days && made < now) batch.set(`${payoutStatementsPath(shopkey)}/${date}`, statement);
    }
  });
}
