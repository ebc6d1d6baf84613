/*
 * Tests the gift card service against a test project in which several devices can share one card.
 * The cases cover expiry, validation, paying, refunding and activating, and end with twenty tills
 * working at once. A common thread is repetition: a request sent again under the same log id must
 * not move money a second time. The helpers build the project with card `g`, open a till on it and
 * read the balance back from the database, not from the service.
 */
import { describe, expect, it } from 'vitest';
import { type GiftCard, type GiftCardLogEntry, sumOf } from '#records';
import { isExpired } from '#records/giftcards';
import { deviceOn, projectWith, shop, stamp, type TestProject, user } from '#testing';
import { CardChanged, GiftcardRefused, GiftcardService } from './giftcard.service';

const card: GiftCard = { barcodeNumber: '9001', cvv: '123', shopkeys: ['cafe1'], amount: '20.00', uuid: 'u-1', isActivated: true };
function payment(paidLogId: string, giftcardPaid: string) {
  return { id: 'g', shopkey: 'cafe1', orderkeyArr: ['o'], ordernoArr: ['123456'], paidLogId, giftcardPaid };
}

/**
 * `fields` changes the card itself, while `more` adds documents or replaces those above that have
 * the same path.
 */
const cafeWithCard = (fields: Partial<GiftCard> = {}, more = {}) =>
  projectWith({
    'list/cafe1': shop({ members: ['sam'] }),
    'user/sam': user({ name: 'Sam', shopkey: 'cafe1', shopowner: 'staff' }),
    'giftcard/g': { ...card, ...fields },
    'server/rewards/readings/g cafe1': { at: Array(30).fill(Date.now()) },
    ...more,
  });
/**
 * Each call makes a device of its own, so two tills on one project meet only in the project's
 * data.
 */
const till = async (project: TestProject) => (await deviceOn(project, { uid: 'sam', session: true })).get(GiftcardService);
const balance = async (project: TestProject) => (await project.db.get<GiftCard>('giftcard/g'))?.amount;

// A card lasts three years, to the last second but one of the day. One activated on 29 February
// runs to 1 March, as 2027 has no such day. An activation that is no date never expires.
it.each([
  ['2024-03-10T14:00', '2027-03-10T23:59:58', false],
  ['2024-03-10T14:00', '2027-03-10T23:59:59', true],
  ['2024-02-29T09:00', '2027-03-01T23:59:58', false],
  ['2024-02-29T09:00', '2027-03-01T23:59:59', true],
  ['never', '2099-01-01T00:00', false],
])('a card activated %s is expired at %s: %s', (activated, now, expired) => expect(isExpired(activated, new Date(now))).toBe(expired));

// The last row is both expired and from another shop: expiry is tested first, so that is the
// reason given.
it.each([
  { fields: {}, cvv: '123', result: { isExist: true, doc: { id: 'g' } } },
  { fields: {}, cvv: '124', result: { error: 'BARCODE_IS_NOT_EXIST' } },
  { fields: { shopkeys: ['other'] }, cvv: '123', result: { error: 'SHOPKEY_ERROR' } },
  { fields: { shopkeys: ['other'], activatedAt: stamp('2020-01-01') }, cvv: '123', result: { error: 'EXPIRED', doc: { id: 'g' } } },
])('validating a card gives $result', async ({ fields, cvv, result }) => {
  const validating = (await till(await cafeWithCard(fields))).validBarcode('9001', cvv);
  await ('error' in result ? expect(validating).rejects : expect(validating).resolves).toMatchObject(result);
});

describe('paying', () => {
  it('takes both amounts when two tills do it at once, and neither twice', async () => {
    const project = await cafeWithCard();
    const [one, other] = await Promise.all([till(project), till(project)]);
    // 20 less 5 and 7 leaves 8. The repeat of payment `a` afterwards must change neither the
    // balance nor the two log lines.
    await Promise.all([one.pay(payment('a', '5')), other.pay(payment('b', '7'))]);
    await one.pay(payment('a', '5'));

    expect(await balance(project)).toBe('8.00');
    expect((await one.getGiftcardPaidLog('g')).data).toMatchObject([{ status: 'paid' }, { status: 'paid' }]);
    // Polled, so the test does not depend on these entries being there the moment `pay` returns.
    await expect
      .poll(() => project.db.list({ collection: 'gcLog' }))
      .toMatchObject([{ data: { user: 'Sam' } }, { data: { giftcardId: 'g' } }]);
  });

  it('takes all that the card holds, and no more', async () => {
    const project = await cafeWithCard();
    const service = await till(project);
    // One cent more than the balance is refused as a whole: nothing is taken and nothing is
    // logged.
    await expect(service.pay(payment('a', '20.01'))).rejects.toMatchObject({ refusal: { balance: '20.00' } });
    expect([await balance(project), await service.getGiftcardPaidLog('g')]).toEqual(['20.00', { isExist: false, data: null }]);
    await service.pay(payment('b', '20'));
    expect(await balance(project)).toBe('0.00');
  });
});

describe('giving a payment back', () => {
  const paid = { 'giftcard/g/log/a': { shopkey: 'cafe1', giftcardPaid: '12.5', status: 'paid' } };
  const refund = { id: 'g', paidLogId: 'a', status: 'paid', refund: true };

  it('adds it once, however often it is asked', async () => {
    const project = await cafeWithCard({}, paid);
    const service = await till(project);
    // The request keeps the status 'paid' each time, so the service does not return early and
    // every repeat reaches the cloud. The balance is 20 plus 12.5 after the first and stays there.
    for (const status of ['refund', 'cancel', 'cancel']) {
      await service.doRefundGiftcard(refund);
      expect([await balance(project), await project.db.get('giftcard/g/log/a')]).toMatchObject(['32.50', { status }]);
    }
  });

  it('keeps a charge that arrives after its tender was taken off from taking anything', async () => {
    const project = await cafeWithCard();
    const service = await till(project);
    // The refund comes before its charge. The status 'unpaid' keeps the service from throwing over
    // a payment that has no record yet.
    await service.doRefundGiftcard({ ...refund, status: 'unpaid' });
    await expect(service.pay(payment('a', '5'))).rejects.toBeInstanceOf(GiftcardRefused);
    expect(await balance(project)).toBe('20.00');
  });
});

const loading = (logId: string, amount: string, at = Date.now()) => ({ logId, at, amount, name: '', phoneNumber: '' });

it('activates a card for one of two tills, and tells that one so again', async () => {
  const project = await cafeWithCard({ amount: undefined, isActivated: false });
  const service = await till(project);
  const first = loading('a', '0100', Date.now() - 1000);
  await service.activate('g', first);
  await expect(service.activate('g', loading('b', '5'))).rejects.toBeInstanceOf(CardChanged);
  // The repeat asks for 7 but has the `logId` and `at` of the first, so it gets the first amount
  // back.
  expect([await service.activate('g', { ...first, amount: '7' }), await balance(project)]).toEqual(['0100', '0100']);
});

it('keeps the balance at the sum of the log while twenty tills spend, top up, refund and repeat themselves', async () => {
  const project = await cafeWithCard({ isActivated: true, activatedAt: new Date(), initAmount: '20' });
  const tills: GiftcardService[] = [];
  while (tills.length < 20) tills.push(await till(project));
  const balances: number[] = [];
  const stop = project.db.watchDoc<GiftCard>('giftcard/g', {
    next: card => balances.push(Number(card?.amount)),
    // NaN makes `Math.min` below NaN as well, so a watch that failed cannot pass as a good
    // balance.
    error: () => balances.push(NaN),
  });

  /** As staff do whose answer is lost: again and again, also when it had worked. */
  async function twice(work: () => Promise<unknown>) {
    // A success counts one and has to happen twice. A refusal counts two and ends the loop, as
    // asking again is no use, and any other error counts nothing and is tried again.
    for (let answers = 0; answers < 2;)
      answers += await work().then(
        () => 1,
        error => (error instanceof GiftcardRefused ? 2 : 0),
      );
  }
  // Five tills add 10 each, which takes `initAmount` from 20 to 70. The other fifteen want 7.35
  // each, 110.25 together, so some payments may meet a balance that is too low; five of these
  // tills also ask for a refund.
  await Promise.all(
    tills.map(async (service, at) => {
      if (at % 4 === 0) return twice(() => service.topUp('g', loading(`up${at}`, '10')));
      await twice(() => service.pay(payment(`pay${at}`, '7.35')));
      if (at % 4 === 1) await twice(() => service.doRefundGiftcard({ id: 'g', paidLogId: `pay${at}`, status: 'unpaid', refund: true }));
    }),
  );
  stop();

  const log = await project.db.list<GiftCardLogEntry>({ collection: 'giftcard/g/log' });
  // Lines with the status 'paid' lower the balance, and the rest raise it by their `topUpAmount`.
  // The sum is compared loosely because it is made of floating-point numbers.
  const moved = sumOf(log, ({ data }) => (data.status === 'paid' ? -Number(data.giftcardPaid) : Number(data.topUpAmount)));
  expect(Number(await balance(project))).toBeCloseTo(20 + moved);
  expect(await project.db.get('giftcard/g')).toMatchObject({ initAmount: '70' });
  expect(Math.min(...balances)).toBeGreaterThanOrEqual(0);
}, 120_000);
