/*
 * Tries refunds of payments made in the app, from the request to the bank and back into the books.
 * Three records have to agree after each step: the order's own figures, the refunds kept under the
 * payment, and the notes that ask a shop's boards to act. A spy stands before the bank, so a test
 * can let it refuse, drop the line, or have something else happen while the money is on its way.
 * Amounts are dollars in requests and on orders, but cents at the bank and in charges. The last
 * test covers cancelled marketplace orders.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { DAY_MS, HOUR_MS, type Order, type OrderRefund, type PaymentCheck, shopClock, withZone } from '#records';
import { projectWith, twoShops } from '../../services.fixture';
import type { Charge } from '../ordering/cards/ledger';
import { takeBackRefund } from './failed-refund';

/**
 * Further fields in detail replace the defaults, so a test can set another state.
 */
const orderAtCafe = (orderinfo: object, detail: object = {}) => ({ orderinfo, detail: { shopkey: 'cafe', state: 0, ...detail } });

describe('refundpay', () => {
  /** A document can have ten thousand. */
  const names = (length: number) => Object.fromEntries(Array.from({ length }, (_, at) => [`n${at}`, null]));

  // One payment of 22 dollars, known as PSP, for order a. The members cover the ways to a right:
  // olive owns the shop, max is a manager, mia is one but expressly barred, ruth is staff but
  // expressly allowed, and sam is staff with nothing set. The name gone still has a role without
  // being a member.
  async function paidOnline(orderinfo: object = {}) {
    const { cloud, project, documents, post } = await projectWith({
      ...twoShops,
      'list/cafe': { status: 6, uid: 'olive', members: ['olive', 'sam', 'max', 'mia', 'ruth'] },
      'list/cafe/private/roles': { sam: 'staff', max: 'manager', mia: 'manager', ruth: 'staff', gone: 'manager' },
      'list/cafe/private/permissions': { mia: { refundable: false }, ruth: { refundable: true } },
      'order/a': orderAtCafe({ paid: 'app-paid', piid: 'PSP', ...orderinfo }),
      'server/payments/charges/a1': {
        reference: 'a',
        status: 'authorised',
        pspReference: 'PSP',
        purchase: { shopkey: 'cafe', cents: 2200 },
      },
    });
    const bank = vi.spyOn(cloud.runner.resources(project).cards, 'refund');
    // Calls and answers that may be left on the spy are dropped, because moved() and some tests go
    // by the calls it has seen.
    bank.mockReset();
    return {
      cloud,
      project,
      bank,
      documents,
      post,
      // A request carries no refundkey unless the test gives one, and requests without a key count
      // as separate refunds even when they are equal.
      ask: (request: object, who = 'olive') => post(who, 'refundpay', { data: { piid: 'PSP', reason: 'Cold', ...request } }),
      cancel: () => documents.update('order/a', { 'detail.state': -1 }),
      info: () => documents.get<Order>('order/a')!.orderinfo,
      /** Cents by attempt: the bank moves money once for each. */
      moved: () => [...new Map(bank.mock.calls.map(([{ attempt, cents }]) => [attempt, cents])).values()],
    };
  }

  it('is for those who may refund at the shop that was paid', async () => {
    const { ask, info } = await paidOnline();
    const rights = { guest: 401, rita: 403, mallory: 403, gone: 403, sam: 403, mia: 403, ruth: 200, max: 200, olive: 200, ada: 200 };
    // Four of them get through with one dollar each, which gives the count, the amount and the
    // four reasons below. Ada is no member of the shop and may refund all the same.
    for (const [who, status] of Object.entries(rights)) expect([who, (await ask({ amount: 1 }, who)).status]).toEqual([who, status]);
    expect(info()).toMatchObject({ refundcount: 4, refundamount: 4, refundreason: 'Cold,Cold,Cold,Cold' });
  });

  it('has no way round it on the bill for those who were barred', async () => {
    const { post } = await paidOnline();
    const statusFor = async (who: string) => (await post(who, 'paymentServer/cafe/live/payment/PSP/refund', {})).status;
    // Mia gets 403 on this second way too. Sam's 400 shows that a missing permission is not
    // treated like one that is expressly false.
    expect([await statusFor('mia'), await statusFor('sam')]).toEqual([403, 400]);
  });

  it('gives a part back once, and never more than is left', async () => {
    const { ask, info, moved } = await paidOnline();
    // The same key twice at once and a third time later is one refund of 15, and each request gets
    // its answer. Another key then asks for 15 of the 7 that are left and gets 7; after that there
    // is nothing to give and the answer is 400.
    await Promise.all([ask({ amount: 15, refundkey: 'one' }), ask({ amount: 15, refundkey: 'one' })]);
    expect((await ask({ amount: 15, refundkey: 'one' })).json()).toEqual({ result: { status: 'succeeded', amount: 15 } });
    expect((await ask({ amount: 15, refundkey: 'two' })).json()).toEqual({ result: { status: 'succeeded', amount: 7 } });
    expect((await ask({ amount: 1, refundkey: 'three' })).status).toBe(400);
    expect([moved(), info()]).toMatchObject([[1500, 700], { refundcount: 2, refundamount: 22 }]);
  });

  it('gives back no more than 60 parts in an hour for one member, as each costs the shop a fee, and then still the rest', async () => {
    const { ask, cancel, info } = await paidOnline({ orderdate: new Date() });
    // The 61st part of a cent is turned down, so the count stays at 60. The refund of a cancelled
    // order is let through beyond that limit, and it gives all that is left, not the one dollar
    // asked for.
    for (let times = 0; times < 61; times++) await ask({ amount: 0.01 });
    expect(info().refundcount).toBe(60);
    cancel();
    await ask({ amount: 1 });
    expect(info().refunded).toBe(true);
  });

  it('counts the cancelled orders of earlier days among them: their guests have eaten', async () => {
    const { ask, cancel, documents, info } = await paidOnline();
    const placedAgo = (hours: number) => documents.update('order/a', { 'orderinfo.orderdate': new Date(Date.now() - hours * HOUR_MS) });
    // At 25 hours the cancelled order falls under the limit, which the 60 parts have used up. At
    // 23 hours the very same request goes through, so the exception holds for recent orders only.
    placedAgo(25);
    for (let times = 0; times < 60; times++) await ask({ amount: 0.01 });
    cancel();
    expect([(await ask({})).status, info().refunded]).toEqual([400, undefined]);
    placedAgo(23);
    expect([(await ask({})).status, info().refunded]).toEqual([200, true]);
  });

  it('books what the bank has moved when two amounts come under one key', async () => {
    const { ask, bank, info } = await paidOnline();
    // The second request, for one cent, comes while the bank is busy with 22 dollars under the
    // same key. The books must end with the 22 that were moved, not with the cent.
    bank.mockImplementationOnce(async () => {
      await ask({ amount: 0.01, refundkey: 'one' });
      return 'R1';
    });
    await ask({ amount: 22, refundkey: 'one' });
    expect(info().refundamount).toBe(22);
  });

  it('goes by its own books, not by the order, as to whose account was paid', async () => {
    const { ask, documents, moved } = await paidOnline({ paid: 'paid', toMerchant: null });
    // The order does not tell that the money went to the shop, since toMerchant is null. The event
    // among the shop's payouts does, and the refund has to stop there before the bank is asked.
    documents.set('list/cafe/payout/PSP', { eventCode: 'AUTHORISATION' });
    expect([(await ask({ amount: 22 })).status, moved()]).toEqual([400, []]);
  });

  it('is asked for by every board while a cancelled order has not been refunded, as is what nobody has confirmed', async () => {
    const { ask, cloud, documents, project, info } = await paidOnline({ orderno: '1', charged: { amount: 22, refunded: 0 } });
    documents.set('order/new', orderAtCafe({ ...info(), orderno: '2' }, { state: 1 }));
    documents.set('order/done', orderAtCafe({ ...info(), orderno: '3' }));
    documents.set('order/free', orderAtCafe({ paid: 'app-paid', orderno: '4' }, { state: 1 }));
    // Cut after the minute, as in 2024-05-04T23:00, on the clock of a shop without a zone of its
    // own.
    const inTwoDays = shopClock(withZone({}), new Date(Date.now() + 2 * DAY_MS)).text.slice(0, 16);
    documents.set('order/later', orderAtCafe({ ...info(), orderno: '5', wantedAt: inTwoDays, orderdate: new Date() }, { state: 1 }));
    // An order with null in place of its parts. It has a charge and a reminder like the others,
    // and must not keep the job from reaching them.
    documents.set('order/odd', { orderinfo: null, detail: null });
    // The cloud was switched off for the night.
    const remindAt = new Date(Date.now() - 10 * HOUR_MS);
    // The order's id is the attempt without its last character, so new1 belongs to new. The charge
    // a1 gets no reminder, as nothing is due for order a until it is cancelled. There is none for
    // order/free, which nobody has paid for by card.
    for (const attempt of ['a1', 'odd1', 'new1', 'done1', 'later1'])
      documents.set(`server/payments/charges/${attempt}`, {
        ...documents.get('server/payments/charges/a1'),
        attempt,
        reference: attempt.slice(0, -1),
        ...(attempt !== 'a1' && { remindAt }),
      });
    const told = async () => {
      await cloud.runner.advance(project, HOUR_MS);
      return documents.list<PaymentCheck>({ collection: 'list/cafe/checks' }).map(({ data }) => data.message);
    };
    // Of all these, one is due: #2 was paid and nobody has confirmed it. #3 is done with, and #5
    // is wanted in two days, so it is asked for when that time has come.
    expect(await told()).toEqual([expect.stringMatching(/^#2 .*confirmed/)]);
    documents.delete('list/cafe/checks/new-new');
    documents.update('order/a', { 'detail.state': -1 });
    // The note for #2 was deleted and does not come back, while the cancellation of #1 brings a
    // new one. That one goes away by itself when the refund is made.
    expect(await told()).toEqual([expect.stringMatching(/^#1 is cancelled/)]);
    await ask({ amount: 22 });
    expect(await told()).toEqual([]);
    await cloud.runner.advance(project, 2 * DAY_MS);
    expect(await told()).toEqual([expect.stringMatching(/^#5 .*confirmed/)]);
    expect(cloud.firestore.missingIndexes.take()).toEqual([]);
  });

  // Five of the 22 dollars were given back before, so 17 are left. A cancelled order gets exactly
  // these, whether more or less is asked for, and once, although two members ask together and one
  // again. The rest is noted by the mark "refunded"; refundamount stays at 5.
  it.each([26.4, 10])('gives a cancelled order the rest once, when $%d is asked for', async amount => {
    const { ask, cancel, info, moved } = await paidOnline({ refundamount: 5 });
    cancel();
    await Promise.all([ask({ amount }), ask({ amount }, 'max')]);
    await ask({ amount });
    expect([moved(), info()]).toMatchObject([[1700], { refunded: true, refundamount: 5 }]);
  });

  // Firestore takes at most 1 MiB, or 2 ** 20 bytes, in a document. The long text leaves less than
  // 2000 of them, and 130,900 numbers of 8 bytes leave under 1400, while the reason alone has 4000
  // characters.
  it.each([
    ['a reason that is no text', { 'orderinfo.refundreason': { toString: 1 } }],
    ['a name that is no text', { 'detail.shopname': { toString: 1 } }],
    ['an order that has no room left', { padding: 'x'.repeat(2 ** 20 - 2000) }],
    ['an order full of small numbers', { padding: Array(130_900).fill(1) }],
    ['an order full of names', { padding: names(9990) }],
  ])('moves no money that the books cannot hold, whatever staff have written: %s', async (_, written) => {
    const { ask, documents, moved, info } = await paidOnline();
    documents.update('order/a', written);
    await ask({ amount: 15, reason: 'Cold'.repeat(1000) });
    // Both outcomes are right as long as they agree: the bank was not asked and nothing is booked,
    // or it was asked and 15 is booked. Money without a booking is what must not happen.
    expect(info().charged?.refunded ?? 0).toBe(moved().length && 15);
  });

  it('books what the bank has moved while staff have filled up the order', async () => {
    const { ask, bank, documents, info } = await paidOnline();
    // Here the room is gone only after the bank was asked, too late to refuse. The 15 have to be
    // booked even if the reason finds no place.
    bank.mockImplementationOnce(async () => {
      documents.update('order/a', { 'orderinfo.refundreason': 'x'.repeat(2 ** 20 - 2000) });
      return 'R1';
    });
    await ask({ amount: 15, reason: 'Cold'.repeat(1000) });
    expect(info().charged?.refunded).toBe(15);
  });

  describe('of weeks that are paid out', () => {
    // A Monday in Brisbane, and still Sunday in UTC.
    const now = new Date('2027-01-03T20:00Z');
    // Only the date stands still. Timers go on as usual, so whatever waits on them is not held up.
    beforeEach(() => void vi.useFakeTimers({ now, toFake: ['Date'] }));
    afterEach(() => void vi.useRealTimers());

    // Seen from this Monday, 06:00 in Brisbane, 31 hours ago is Saturday 23:00 and 29 hours ago is
    // Sunday 01:00. The tests use the first for a week that is paid out and the second for the
    // running one.
    async function soldFor(dollars: number, hoursAgo: number) {
      const orderdate = new Date(now.getTime() - hoursAgo * HOUR_MS);
      const sold = await paidOnline({ orderdate, charged: { amount: dollars, refunded: 0 } });
      const charge = { ...sold.documents.get('server/payments/charges/a1'), purchase: { shopkey: 'cafe', cents: dollars * 100 } };
      sold.documents.set('server/payments/charges/a1', charge);
      // Another payment with its order and charge, dated now, so it belongs to the running week.
      // Its id also serves as the piid to refund.
      const alsoSold = (id: string, amount: number, fields: object = {}) => {
        const info = { paid: 'app-paid', piid: id, orderdate: now, charged: { amount, refunded: 0 }, ...fields };
        sold.documents.set(`order/${id}`, orderAtCafe(info));
        const purchase = { shopkey: 'cafe', cents: amount * 100 };
        sold.documents.set(`server/payments/charges/${id}1`, { ...charge, reference: id, pspReference: id, purchase });
      };
      const refund = async (amount: number, piid = 'PSP', who = 'olive') => (await sold.ask({ amount, piid }, who)).status;
      return { ...sold, alsoSold, refund };
    }

    it('lends a shop no more than 500 dollars beyond what it is owed, whatever its clock shows', async () => {
      const { alsoSold, documents, refund } = await soldFor(3000, 31);
      documents.update('list/cafe', { timeZoneId: 'Pacific/Pago_Pago' });
      // 490 of the 500 are lent, so 20 more would make 510. The change of time zone must not move
      // the old sale into the running week.
      expect([await refund(510), await refund(490), await refund(20)]).toEqual([400, 200, 400]);
      documents.update('list/cafe', { status: 0 });
      // Five dollars would fit under the 500, yet a shop with status 0 is lent nothing more.
      expect(await refund(5)).toBe(400);
      documents.update('list/cafe', { status: 6 });
      alsoSold('new', 100);
      alsoSold('direct', 900, { toMerchant: true });
      // The new sale of 100 raises the limit to 600; the 900 that went directly to the shop do
      // not. 490 + 100 = 590 fits and another 100 does not. Ada is not bound by the limit.
      expect([await refund(100), await refund(100), await refund(700, 'PSP', 'ada')]).toEqual([200, 400, 200]);
    });

    it("keeps this week's sales as the cover of what is lent, also while they are on their way back", async () => {
      const { alsoSold, bank, refund } = await soldFor(2350, 31);
      alsoSold('cover', 2350);
      // While 1000 of the cover are on their way back, 1350 of it remain. With the 500 that makes
      // 1850, too little for 2350.
      bank.mockImplementationOnce(async () => {
        expect(await refund(2350)).toBe(400);
        return 'R1';
      });
      expect(await refund(1000, 'cover')).toBe(200);
      // 1800 fits into the 1850. Afterwards the cover cannot go back whole, as 1800 would stand
      // against 500; 40 of it can, since 1310 + 500 = 1810 still holds the 1800.
      expect([await refund(1800), await refund(1350, 'cover'), await refund(40, 'cover')]).toEqual([200, 400, 200]);
    });

    it('says before the cancellation whether it would give back what is left, and moves nothing', async () => {
      const { alsoSold, ask, cancel, moved } = await soldFor(900, 31);
      const answer = async () => (await ask({ isQuestion: true })).status;
      // 900 dollars of a paid-out week are 400 more than may be lent. The sale of 400 closes the
      // gap exactly. Asking twice shows that a question sets nothing aside.
      expect(await answer()).toBe(400);
      alsoSold('new', 400);
      expect([await answer(), await answer(), moved()]).toEqual([200, 200, []]);
      cancel();
      expect([(await ask({})).status, moved()]).toEqual([200, [90_000]]);
    });

    it("gives back any of this week's", async () => {
      const { refund } = await soldFor(3000, 29);
      expect([await refund(1400), await refund(1600)]).toEqual([200, 200]);
    });
  });

  it('notes nothing when the bank refuses, and can be asked again', async () => {
    const { ask, bank, cancel, info } = await paidOnline();
    cancel();
    // A bank that answers with undefined has refused, which is a plain answer: nothing is noted,
    // and the next request is free to try again.
    bank.mockResolvedValueOnce(undefined);
    expect([(await ask({ amount: 22 })).json(), info().refunded]).toEqual([{ result: { status: 'failed' } }, undefined]);
    await ask({ amount: 22 });
    expect(info().refunded).toBe(true);
  });

  // 5 and then the remaining 17 are given back, and the bank returns the 17. The order loses its
  // mark "refunded", the amount given back falls to 5, the payout forgets the 17, and the boards
  // get a note.
  it('no longer counts what the bank sends back days later, asks the boards for it, and gives it anew under another name', async () => {
    const { ask, cancel, cloud, documents, info, moved, project } = await paidOnline({ charged: { amount: 22, refunded: 0 } });
    await ask({ amount: 5 });
    cancel();
    await ask({});
    const path = 'server/payments/refunds/PSP';
    const { list } = documents.get<{ list: { cents: number; pspReference: string }[] }>(path)!;
    const refund = list.find(({ cents }) => cents === 1700)!.pspReference;
    const sendBack = () =>
      takeBackRefund({ payment: 'PSP', refund }, documents.get<Charge>('server/payments/charges/a1')!, cloud.runner.resources(project));
    const books = () => ({
      refunded: info().refunded,
      back: info().charged?.refunded,
      payout: documents.list<OrderRefund>({ collection: 'orderRefund' }).map(({ data }) => data.amount),
      asked: documents.list({ collection: 'list/cafe/checks' }).length,
    });
    expect([await sendBack(), books()]).toEqual([true, { refunded: undefined, back: 5, payout: [5], asked: 1 }]);
    await ask({});
    // It may be told twice.
    expect([await sendBack(), books()]).toEqual([true, { refunded: true, back: 22, payout: [5, 17], asked: 0 }]);
    // The second 1700 shows up because it has a name of its own. Under the old one the bank would
    // take it for the refund it has already handled.
    expect(moved()).toEqual([500, 1700, 1700]);
  });

  it('asks the boards for two equal parts that the bank sends back until both are given anew, in whatever amounts', async () => {
    const { ask, cloud, documents, project } = await paidOnline({ charged: { amount: 22, refunded: 0 } });
    for (const refundkey of ['one', 'two']) await ask({ amount: 5, refundkey });
    const { list } = documents.get<{ list: { pspReference: string }[] }>('server/payments/refunds/PSP')!;
    const charge = documents.get<Charge>('server/payments/charges/a1')!;
    // Each of the two is reported twice, but the boards are to ask for 10 dollars, not 20.
    // Whatever is given next is taken off that sum: 7 leaves 3, and another 3 clears the note.
    for (const { pspReference: refund } of [...list, ...list])
      await takeBackRefund({ payment: 'PSP', refund }, charge, cloud.runner.resources(project));
    const asked = () =>
      documents.list<PaymentCheck>({ collection: 'list/cafe/checks' }).map(({ data }) => /refund of (\S+)/.exec(data.message)?.[1]);
    expect(asked()).toEqual(['$10.00']);
    await ask({ amount: 7 });
    expect(asked()).toEqual(['$3.00']);
    await ask({ amount: 3 });
    expect(asked()).toEqual([]);
  });

  it('sends a refund that got no answer again as it was, whoever asks for the amount, and tells the shop until then', async () => {
    const { ask, bank, documents, info, moved } = await paidOnline();
    const told = () => documents.list<PaymentCheck>({ collection: 'list/cafe/checks' }).map(({ data }) => data.message);
    // No answer is not a refusal, since the bank may have moved the 15. The order shows nothing
    // yet, and the note stays on the boards even while another 5 are refunded.
    bank.mockRejectedValueOnce(new Error('The line has dropped.'));
    expect((await ask({ amount: 15, refundkey: 'one' })).status).toBe(500);
    expect([told(), info().refundamount]).toEqual([[expect.stringContaining('$15.00')], undefined]);
    await ask({ amount: 5, refundkey: 'other' });
    expect(told()).toHaveLength(1);
    bank.mockImplementationOnce(async () => {
      await ask({ amount: 15, refundkey: 'two' }, 'max');
      return 'R1';
    });
    // Max asks for the same 15 under a key of his own, twice at once, and then under the first
    // key. All of it has to go out as the attempt that got no answer; a new name could pay the
    // guest a second time. The result is 1500 and 500, two refunds.
    for (const refundkey of ['two', 'one']) await ask({ amount: 15, refundkey }, 'max');
    expect([moved(), told(), info()]).toMatchObject([[1500, 500], [], { refundcount: 2, refundamount: 20 }]);
  });

  it('gives a cancelled order the rest also when the bank had moved a part without an answer', async () => {
    const { ask, bank, cancel, info, moved } = await paidOnline();
    const sent = new Map<string, number>();
    // This bank keeps books of its own: it adds up what other attempts have moved and refuses
    // beyond 2200 cents. A repeated attempt is not added to itself. The first call moves its 1500
    // and then throws, so the cloud cannot know of them.
    bank.mockImplementation(async ({ attempt, cents }) => {
      const others = [...sent].reduce((sum, [name, one]) => sum + (name === attempt ? 0 : one), 0);
      if (others + cents > 2200) return undefined;
      sent.set(attempt, cents);
      if (bank.mock.calls.length === 1) throw new Error('The line has dropped.');
      return attempt;
    });
    await ask({ amount: 15 });
    cancel();
    expect((await ask({ amount: 22 })).json()).toMatchObject({ result: { status: 'succeeded' } });
    // Asking for 2200 under a new name would be refused, as 1500 are gone. It works by repeating
    // the first attempt, which settles the 1500, and then sending the other 700.
    expect([moved(), info()]).toMatchObject([[1500, 700], { refunded: true, charged: { refunded: 22 } }]);
  });

  // The status may differ from case to case, but the bank must not be asked in any of them.
  it.each([
    ["a payment into the shop's own account", { toMerchant: true }, { amount: 1 }],
    ['an order that the shop has called paid at the counter', { paid: 'paid' }, { amount: 1 }],
    ['an unknown payment', {}, { amount: 1, piid: 'OTHER' }],
    ['a negative amount', {}, { amount: -1 }],
    ['a key that its books cannot hold', {}, { amount: 1, refundkey: 'x'.repeat(1490) }],
  ])('refuses %s', async (_, orderinfo, request) => {
    const { ask, moved } = await paidOnline(orderinfo);
    expect((await ask(request)).status).not.toBe(200);
    expect(moved()).toEqual([]);
  });
});

// The order was moved to the table "Window", so its table no longer tells where it came from, and
// uberOrderId has to. Before the order is cancelled here the request gets 400. Sam's second
// request is answered like the first, but a single message may stand in the outbox.
it("tells the marketplace once of a cancelled order, wherever it was moved, for its shop's people only", async () => {
  const { cloud, project, documents, post } = await projectWith({
    ...twoShops,
    'order/a': orderAtCafe({ uberOrderId: 'u1' }, { tableName: 'Window' }),
  });
  const reason = { canceled: 'STORE_CLOSED', cancelReason: 'Store Closed' };
  const ask = async (who: string) => (await post(who, 'uberCancelOrder', { uberOrderId: 'u1', ...reason })).status;
  expect(await ask('sam')).toBe(400);
  documents.update('order/a', { 'detail.state': -1 });
  expect([await ask('guest'), await ask('rita'), await ask('sam'), await ask('sam')]).toEqual([401, 403, 200, 200]);
  expect(cloud.outbox.marketplace.list(project)).toMatchObject([{ action: 'cancel', orderkey: 'a', ...reason }]);
});
