import { describe, expect, it, onTestFinished } from 'vitest';
import { Held } from '#platform';
import {
  type Bill,
  billsPath,
  cashinoutPath,
  checksPath,
  DAY_MS,
  giftcardLogPath,
  giftcardPath,
  type GiftCard,
  MINUTE_MS,
  type Order,
  orderPath,
  type PaidEntry,
  roundToCent,
  tenderPath,
  type Voucher,
  voucherPath,
} from '#records';
import { deviceOn, projectWith, type Prepared } from '#testing';
import { BarcodeScanService } from '#rewards/scanning';
import { FreeTenders } from '../../free-tenders';
import { PaymentChecks } from '../../payment-checks';
import { VoucherService } from '../../voucher-pay/voucher.service';
import { adjust, dish, docketOf, openPage, payCash, type Till, tillOf } from '../pay.fixture';
import type { PayatshopPage } from '../payatshop.page';
import { giftcard, openGiftcard, payByGiftcard, payByVoucher, reopen, storedBill, voucher } from './tenders.fixture';

const docket = docketOf([dish('Burger', 30)]);

async function counter(documents: Prepared) {
  const till = await tillOf({}, { 'order/o1': docket, ...documents });
  const { db } = till.project;
  const balance = async () => (await db.get<GiftCard>(giftcardPath('g')))?.amount;
  return { till, db, balance, page: till.checkOut(docket), person: till.person };
}

/** The till has heard that another was paid for another table. */
async function paidElsewhere({ project, device }: Till) {
  const entries: PaidEntry[] = [{ type: 'Cash', received: 5 }];
  await project.db.set(tenderPath('cafe1', 't'), { orders: ['o2'], entries, takenAt: new Date(), till: 'kim', bill: null });
  await expect.poll(() => device.get(FreeTenders).of(['o2'])).toHaveLength(1);
}

it.each([
  ['1234 5678 9012 3456 123', { type: 'Gift Card', barcode: { number: '1234 5678 9012 3456', cvv: '123' } }],
  ['YRQ1LN532BPLM', { type: 'Voucher', barcode: { number: 'YRQ1LN532BPLM' } }],
  [null, { cancelled: true }],
  ['CODE_128:1234567890123456123', { error: 'BARCODE_FORMAT_ERROR' }],
  ['QR_CODE:a b', { error: 'BARCODE_FORMAT_ERROR' }],
])('scans %s', async (seen, result) => {
  const device = await deviceOn(await projectWith(), { shell: { typeBarcode: () => seen } });
  expect(
    await device
      .get(BarcodeScanService)
      .scanCode()
      .catch(error => error),
  ).toMatchObject(result);
});

describe('a gift card', () => {
  it('pays what is due, and is charged once although the bill is refused at first', async () => {
    const { till, page, db, balance } = await counter({ 'giftcard/g': giftcard() });
    const { dialog, done } = await openGiftcard(till, page);
    expect([dialog.paidPrice, dialog.afterCheckout, dialog.validPaidPrice('45')]).toEqual(['30.00', 20, '30.00']);
    await Promise.all([dialog.confirm(), done]);
    expect(await balance()).toBe('50.00');

    const allow = till.project.refuse('write', 'bill');
    await page.finishing.done();
    allow();
    await page.finishing.done();
    expect(await balance()).toBe('20.00');
    expect(await db.list({ collection: billsPath })).toMatchObject([{ data: { data: [{ paid: [{ status: 'paid' }] }] } }]);
  });

  it.each<[what: string, happens: (till: Till, page: PayatshopPage) => unknown, total: number]>([
    ['a discount', (_, page) => adjust(page, 'discount', '$4.80'), 25.2],
    ['a discount that was too much', (_, page) => (adjust(page, 'discount', '$4.80'), adjust(page, 'addlcharge', '$2')), 27.2],
    ['a discount of all', (_, page) => adjust(page, 'discount', '100%'), 0],
    ['a dish that was cancelled on the board', ({ project }) => project.db.update('order/o1', { 'detail.item': [dish('Burger', 12)] }), 12],
    [
      'a discount after its bill was refused',
      async ({ project }, page) => {
        const allow = project.refuse('write', 'bill');
        await page.finishing.done();
        allow();
        adjust(page, 'discount', '$4.80');
      },
      25.2,
    ],
  ])('pays what the bill comes to at "Done", after %s', async (_, happens, total) => {
    const { till, page, db, balance } = await counter({ 'giftcard/g': giftcard() });
    await expect.poll(() => page.held.has('o1')).toBe(true);
    await payByGiftcard(till, page);
    await happens(till, page);
    await expect.poll(() => page.sale.bill).toMatchObject({ total, paydone: true, paid: [{ received: total }] });
    await page.finishing.done();
    expect(Number(await balance())).toBe(roundToCent(50 - total));
    const [{ data: bill }] = await db.list<Bill>({ collection: billsPath });
    expect(bill.data).toMatchObject([{ total, paid: total ? [{ received: total, status: 'paid' }] : [] }]);
  });

  it('gets its money back when the refused bill is discarded', async () => {
    const { till, page, balance } = await counter({ 'giftcard/g': giftcard() });
    await payByGiftcard(till, page);
    till.project.refuse('write', 'bill');
    await page.finishing.done();
    expect(await balance()).toBe('20.00');
    page.clearing.resetFunc();
    await expect.poll(balance).toBe('50.00');
  });

  it('gets nothing back from a page whose bill another till has completed', async () => {
    const { till, page, balance } = await counter({ 'giftcard/g': giftcard() });
    await payByGiftcard(till, page);
    const other = till.checkOut(docket);
    await expect.poll(() => other.sale.paid).toBe(30);
    await page.finishing.done();
    other.sale.splitbill = page.sale.splitbill;
    await other.refunding.cancelbillFunc(0);
    expect(await balance()).toBe('20.00');
  });

  it('comes off the bill that is being stored when another till has given it its money back', async () => {
    const { till, page, db, balance, person } = await counter({ 'giftcard/g': giftcard() });
    await payByGiftcard(till, page);
    const allow = till.project.refuse('write', 'bill');
    await page.finishing.done();
    allow();
    await till.checkOut(docket).prepaidCharging.refundGiftcard(page.sale.bill.paid![0]);
    await page.finishing.done();
    expect(person.alerts.at(-1)).toContain('Gift Card Removed');
    expect([page.sale.paid, await balance(), await db.list({ collection: billsPath })]).toEqual([0, '50.00', []]);
  });

  it('stays charged while other payments arrive, so that its refused bill can be completed without a connection', async () => {
    const { till, page } = await counter({ 'giftcard/g': giftcard() });
    await payByGiftcard(till, page);
    const allow = till.project.refuse('write', 'bill');
    await page.finishing.done();
    allow();
    await paidElsewhere(till);
    await till.device.db.setConnected(false);
    await page.finishing.done();
    expect([page.billRecord.state, page.sale.bill.paid]).toMatchObject(['paid', [{ status: 'paid' }]]);
  });

  it('is charged once, and gets its money back, although an earlier version has saved its payment without an id', async () => {
    const now = new Date();
    const paid: PaidEntry[] = [{ type: 'GiftCard', id: 'g', received: 30, status: 'unpaid' }];
    const bill = [{ item: docket.detail.item, subtotal: 30, total: 30, paid }];
    const saved = { saveddate: { date: now, time: now.getTime() }, tbldata: [docket], tableno: 12, bill, plateCounting: false };
    const { till, page, balance } = await counter({
      'giftcard/g': giftcard({ amount: '80.00' }),
      'server/rewards/readings/g cafe1': { at: [Date.now()] },
      'list/cafe1/tempbill/12': saved,
    });
    await expect.poll(() => page.sale.allpaid).toBe(true);
    till.project.refuse('write', 'bill');
    await page.finishing.done();
    await paidElsewhere(till);
    await page.finishing.done();
    expect(await balance()).toBe('50.00');
    await page.refunding.cancelbillFunc(0);
    await expect.poll(balance).toBe('80.00');
  });

  describe('that was charged for a stored bill, which was then refused and says "unpaid"', () => {
    async function refusedAfterCharge() {
      const { till, page, balance } = await counter({ 'giftcard/g': giftcard() });
      const { billKey } = page.sale;
      payCash(page);
      await page.finishing.done();
      const again = await reopen(till, billKey);
      await again.refunding.cancelbillFunc(0);
      const allow = till.project.refuse('write', 'order');
      await payByGiftcard(till, again);
      // The page charges it by itself, and the cloud puts it on the bill. Either may be first.
      await expect.poll(() => again.sale.bill.paid).toMatchObject([{ status: 'paid' }]);
      await expect.poll(async () => (await storedBill(till, billKey))?.data[0].paid).toMatchObject([{ status: 'unpaid' }]);
      await again.billing.writes.take('bill', async () => allow());
      const device = await deviceOn(till.project, { uid: 'sam', session: true });
      const openElsewhere = () => reopen({ ...till, device, gv: device.gv }, billKey);
      return { till, billKey, balance, device, openElsewhere };
    }

    it('stays charged when its till opens the bill again', async () => {
      const { till, billKey } = await refusedAfterCharge();
      const later = await reopen(till, billKey);
      await expect.poll(() => later.sale.bill.paid).toMatchObject([{ status: 'paid' }]);
    });

    it('gets its money back when another till resets the bill and takes cash', async () => {
      const { balance, openElsewhere } = await refusedAfterCharge();
      const other = await openElsewhere();
      other.clearing.resetFunc();
      payCash(other);
      await expect.poll(balance).toBe('50.00');
    });

    it('stays on the bill when another till reverses it without a connection', async () => {
      const { device, openElsewhere } = await refusedAfterCharge();
      const other = await openElsewhere();
      await device.db.setConnected(false);
      await other.refunding.cancelbillFunc(0);
      expect([other.sale.paid, device.person.toasts]).toEqual([30, [expect.stringContaining('did not get its money back')]]);
    });
  });

  it.each([
    { how: 'taken off', told: 'check it out again', paid: null },
    { how: 'refunded', told: '$30.00 was taken off #123456, which was paid on another device', paid: 'paid' },
  ])('that was $how at another till is told to staff when its own completed the bill without a connection', async ({ told, paid }) => {
    const { till, page, db, balance, person } = await counter({ 'giftcard/g': giftcard() });
    const board = new Held();
    onTestFinished(() => board.releaseAll());
    till.device.get(PaymentChecks).follow(board, 'cafe1');
    await expect.poll(() => page.held.has('orders of the money')).toBe(true);
    await payByGiftcard(till, page);
    const allow = till.project.refuse('write', 'bill');
    await page.finishing.done();
    allow();
    const second = await deviceOn(till.project, { uid: 'sam', session: true });
    const other = openPage(second, { dockets: [docket] });
    await expect.poll(() => other.sale.paid).toBe(30);
    await till.device.db.setConnected(false);
    await page.finishing.done();
    await (paid ? other.refunding.refundFunc(0) : other.refunding.cancelbillFunc(0));
    await second.db.delivered();
    await till.device.db.setConnected(true);
    await expect.poll(() => person.alerts).toEqual([expect.stringContaining(told)]);
    const outcome = async () => [(await db.get<Order>(orderPath('o1')))?.orderinfo.paid ?? null, await balance()];
    await expect.poll(outcome).toEqual([paid, '50.00']);
  });

  it.each<[Partial<GiftCard>, string]>([
    [{ amount: '0.00' }, 'NO AMOUNT'],
    [{ isActivated: false, deactivatedDetail: 'Lost' }, 'Deactivated reason: Lost'],
    [{ isActivated: false, activatedAt: null }, 'GIFT CARD ALERT'],
    [{ shopkeys: ['bar'] }, 'not issued by this restaurant'],
  ])('is refused with %o', async (fields, words) => {
    const { till, page, person } = await counter({ 'giftcard/g': giftcard(fields) });
    expect((await openGiftcard(till, page)).dialog.card).toBeUndefined();
    expect(person.alerts[0]).toContain(words);
  });

  it.each([true, false])('has its refund on the bill, once, although its till went down: %s', async isGone => {
    const { till, page, db, balance } = await counter({ 'giftcard/g': giftcard() });
    await payByGiftcard(till, page);
    await page.finishing.done();
    const again = await reopen(till, page.sale.billKey);
    if (isGone) await again.prepaidCharging.refundGiftcard({ ...again.sale.bill.paid![0], refund: true });
    else await again.refunding.refundFunc(0);
    await till.device.db.delivered();
    await till.project.cloud.runner.advance(till.project.id, 2 * MINUTE_MS);
    const [paid] = (await storedBill(till, page.sale.billKey))!.data[0].paid!;
    expect([await balance(), paid.refunded, paid.refundRecord?.length]).toEqual(['50.00', 30, 1]);
    expect(await db.list({ collection: checksPath('cafe1') })).toEqual([]);
  });

  it('gets a refund at once, and nothing more when the payment is then reversed', async () => {
    const { till, page, db, balance } = await counter({ 'giftcard/g': giftcard() });
    await payByGiftcard(till, page);
    await page.finishing.done();
    const again = await reopen(till, page.sale.billKey);
    await again.refunding.refundFunc(0);
    expect(await balance()).toBe('50.00');
    await again.refunding.cancelbillFunc(0);
    expect(await balance()).toBe('50.00');
    expect(await db.list({ collection: giftcardLogPath('g') })).toMatchObject([{ data: { status: 'cancel' } }]);
  });

  it('that was deactivated gets no refund: staff read so, and give cash, which has gone out also once the payment is reversed', async () => {
    const { till, page, db, balance, person } = await counter({ 'giftcard/g': giftcard() });
    await payByGiftcard(till, page);
    await page.finishing.done();
    await db.update(giftcardPath('g'), { isActivated: false, deactivatedDetail: 'be stolen' });
    const again = await reopen(till, page.sale.billKey);
    for (const answer of ['Cancel', 'Refund in cash']) {
      const refunding = again.refunding.refundFunc(0);
      await person.tap(answer);
      await refunding;
      expect(again.sale.bill.paid![0].refunded).toBe(answer === 'Cancel' ? undefined : 30);
    }
    expect(person.alerts[0]).toContain('deactivated (be stolen)');
    await again.refunding.cancelbillFunc(0);
    await till.device.db.delivered();
    await till.project.cloud.runner.advance(till.project.id, 2 * MINUTE_MS);
    expect([await balance(), await db.list({ collection: cashinoutPath('cafe1') })]).toMatchObject(['20.00', [{ data: { cashout: 30 } }]]);
  });
});

it('a gift card or voucher does not pay at a second table what it has promised at one that still sits', async () => {
  const other = { ...docketOf([dish('Steak', 45)]), orderkey: 'o2', orderkeyArr: ['o2'] };
  const { till, page, person } = await counter({ 'giftcard/g': giftcard(), 'voucher/v': voucher(), 'order/o2': other });
  await payByVoucher(till, page);
  await payByGiftcard(till, page);
  const second = till.checkOut(other);
  await payByVoucher(till, second);
  expect(person.alerts).toEqual([expect.stringContaining('on a bill that is not completed yet')]);
  const { dialog, done } = await openGiftcard(till, second);
  expect(dialog.amount).toBe(40);
  await Promise.all([dialog.dismiss(), done]);

  await page.refunding.cancelbillFunc(1);
  expect((await openGiftcard(till, second)).dialog.amount).toBe(50);
});

it('a gift card does not pay what it has promised at another shop that takes it, unless that is charged, long forgotten or made up', async () => {
  const promise = (paidLogId: string, takenAt = new Date(), received = 20) => {
    const entries: PaidEntry[] = [{ type: 'GiftCard', id: 'g', received, status: 'unpaid', paidLogId }];
    return { orders: [paidLogId], entries, takenAt, till: 'kim', bill: null };
  };
  const { till, page } = await counter({
    'giftcard/g': giftcard({ shopkeys: ['cafe1', 'bar', 'pub'] }),
    'server/rewards/readings/g bar': { at: [Date.now()] },
    [tenderPath('pub', 'd')]: promise('never seen there'),
    [`${giftcardLogPath('g')}/charged`]: { shopkey: 'bar', status: 'paid', giftcardPaid: '20', createdDate: new Date() },
    [tenderPath('bar', 'a')]: promise('still sits'),
    [tenderPath('bar', 'b')]: promise('charged'),
    [tenderPath('bar', 'c')]: promise('forgotten', new Date(Date.now() - DAY_MS)),
  });
  expect((await openGiftcard(till, page)).dialog.amount).toBe(30);
});

describe('a voucher', () => {
  it('goes to one of two tills that use it at once', async () => {
    const { till } = await counter({ 'voucher/v': voucher() });
    const other = (await deviceOn(till.project, { uid: 'sam' })).get(VoucherService);
    const uses = [till.device.get(VoucherService), other].map((service, at) =>
      service.updateUsage([{ id: 'v', received: 20, usageKey: `key${at}` }]),
    );
    const outcomes = await Promise.all(
      uses.map(use =>
        use.then(
          () => 'taken',
          ({ error }) => String(error),
        ),
      ),
    );
    expect(outcomes.sort()).toEqual(['USED', 'taken']);
  });

  it('pays once on a bill that two tills have put it on at the same moment', async () => {
    const { till, page, person } = await counter({ 'voucher/v': voucher({ amount: 10 }) });
    const second = await deviceOn(till.project, { uid: 'sam', session: true });
    const other = openPage(second, { dockets: [docket] });
    await Promise.all([payByVoucher(till, page), payByVoucher({ ...till, device: second, person: second.person }, other)]);
    await expect.poll(() => page.sale.paid).toBe(20);
    payCash(page);
    await page.finishing.done();
    expect([person.alerts[0].split('\n')[0], page.sale.paid]).toEqual(['USED VOUCHER', 20]);
  });

  it.each<[Partial<Voucher>, number | string]>([
    [{ amount: 45 }, 30],
    [{ type: 'percent', percentage: 12.5 }, 3.75],
    [{ minUsageAmount: 30 }, 20],
    [{ minUsageAmount: 30.01 }, 'Minimum Spend Required'],
    [{ used: true }, 'USED VOUCHER'],
    [{ expired: true }, 'Expired Voucher'],
    [{ expireDate: new Date(0) }, 'NOT FOUND'],
    [{ shopkey: 'bar' }, 'Voucher Scan Fail'],
  ])('with %o gives %s', async (fields, outcome) => {
    const { till, page, person } = await counter({ 'voucher/v': voucher(fields) });
    await payByVoucher(till, page);
    expect(page.sale.bill.paid?.[0].received ?? person.alerts[0].split('\n')[0]).toBe(outcome);
  });

  it.each([true, false])('is used only if it is still on the bill (%s)', async stays => {
    const { till, page, db } = await counter({ 'voucher/v': voucher() });
    await payByVoucher(till, page);
    if (!stays) await page.refunding.cancelbillFunc(0);
    payCash(page);
    await page.finishing.done();
    expect([(await db.list({ collection: billsPath })).length, (await db.get<Voucher>(voucherPath('v')))?.used]).toEqual([1, stays]);
  });
});

it.each([
  { pay: payByGiftcard, path: 'giftcard/g', spent: { amount: '0.00' }, header: 'NO AMOUNT' },
  { pay: payByGiftcard, path: 'giftcard/g', spent: { isActivated: false }, header: 'Deactivated Gift Card' },
  { pay: payByVoucher, path: 'voucher/v', spent: { used: true, usageKey: 'other' }, header: 'USED VOUCHER' },
])('stores no bill when $path was changed to $spent meanwhile', async ({ pay, path, spent, header }) => {
  const { till, page, db, person } = await counter({ 'giftcard/g': giftcard(), 'voucher/v': voucher({ amount: 30 }) });
  await pay(till, page);
  await db.update(path, spent);
  await page.finishing.done();
  expect(person.alerts[0]).toContain(header);
  expect([page.sale.allpaid, page.sale.paid, await db.list({ collection: billsPath })]).toEqual([false, 0, []]);
});
