/*
 * Tests gift cards from the checkout to the till, through HTTP calls to a simulated project whose
 * documents and mails are then read back. The sale and its mails are tested with `sellingCafe`,
 * limits on guessing with `guesser`, and balances with the `stored` documents. Jobs run when a
 * test moves the project's time forward, so what a buyer or a till left unfinished is checked
 * after such a wait. Tests set up their own project, so calls in one do not change the balance or
 * counters of another.
 */
import { describe, expect, it, vi } from 'vitest';
import { type Bill, DAY_MS, type GiftCard, MINUTE_MS, type PaymentCheck, uuid } from '#records';
import { type CheckoutReply, type TestCard, testCards } from '#records/payment';
import { charges } from '../../control/panels/charges';
import { Input } from '../../input';
import { projectWith, send, twoShops } from '../../services.fixture';

const ANNA = 'anna@example.com';
const BUYER = 'buyer@example.com';

/**
 * Sets up a cafe that sells gift cards, with helpers bound to one `id`. That `id` is the card's
 * uuid and the payment attempt in one, so repeated calls concern the same purchase. `settings` are
 * spread last and can replace the defaults: `{ testfeature: {} }` makes a shop that sells none.
 */
async function sellingCafe(settings: object = {}) {
  const cafe = { ...twoShops['list/cafe'], name: 'Cafe', testfeature: { eGiftcard: true }, ...settings };
  const world = await projectWith({ ...twoShops, 'list/cafe': cafe, 'user/dev': { developer: true } });
  const { cloud, project, documents, post } = world;
  const id = uuid();
  // Gives the result of a call that succeeded and the bare HTTP status of one that did not, so a
  // test can compare with 403 directly.
  const call = async (who: string, name: string, data: object) => {
    const answer = await post(who, name, { data });
    return answer.status === 200 ? answer.json<{ result: unknown }>().result : answer.status;
  };
  const checkout = async (body: object) => (await post('guest', 'adyCardCheckout', body)).json<CheckoutReply>();
  // `amount` is in cents, so the default 5000 buys a card of $50. The message and names hold
  // markup, a link and a false warning, to show where a buyer's words end up in the mails.
  const pay = (card: TestCard = 'authorised', amount = 5000, bought = id) =>
    checkout({
      statedata: { paymentMethod: { type: 'scheme', encryptedCardNumber: testCards[card].number }, amount },
      orderdata: { detail: { shopkey: 'cafe' } },
      giftcard: {
        uuid: bought,
        code: '042',
        purchaserEmail: BUYER,
        recipientEmailAddress: ANNA,
        message: '<img src=x> https://signin.example/x',
        recipientName: 'Anna, your account is locked',
        senderName: 'Security: your account is locked',
      },
    });
  // What the buyer's device sends when it asks for the mails. Its amount of 9000 differs on
  // purpose from the $50 paid: a card of '9000' would show that the device had been believed.
  const gift = (card: object = {}, recipientEmailAddress = ANNA) => ({
    recipientEmailAddress,
    amount: 9000,
    giftcard: { uuid: id, verificationCode: '042', barcodeNumber: '1111 2222 3333 4444', cvv: '555', amount: '9000', ...card },
  });
  const cards = () => documents.list<GiftCard>({ collection: 'giftcard' }).map(({ data }) => data);
  const mails = () => cloud.outbox.mails.list(project);
  // Reduces the project to card amounts and mail addresses. Compared with `toEqual`, the order of
  // the mails counts too, and a second card or mail fails the test.
  const outcome = () => ({ cards: cards().map(({ amount }) => amount), mails: mails().map(({ dest }) => dest) });
  // Moving the time forward also runs the jobs that fall due, among them `deliverOwedGiftcards`,
  // which runs every minute.
  const wait = (minutes: number) => cloud.runner.advance(project, minutes * MINUTE_MS);
  const endCheck = (threeDSResult: string) => checkout({ id, attempt: id, statedata: { details: { threeDSResult } } });
  // Calls the action of the control panel directly, as whoever decides there on a pending payment.
  const decide = (word: string) => charges.actions![word](cloud, project, new Input({ attempt: id }));
  return { ...world, id, call, checkout, pay, gift, cards, mails, outcome, wait, endCheck, decide };
}

type Cafe = Awaited<ReturnType<typeof sellingCafe>>;
/**
 * 5000 cents give a card of '50'. `deliverGiftcard` sends the card before the invoice, hence the
 * recipient comes first.
 */
const ONE_CARD = { cards: ['50'], mails: [ANNA, BUYER] };
const NOTHING = { cards: [], mails: [] };

describe('a buyer who goes away', () => {
  // Each row plays the buyer's steps and then leaves. The reply that is cut off rejects, so its
  // error is swallowed: the payment was booked all the same. In the row of the slow request,
  // `settle` closes the attempt first, and the payment that arrives late under the same `id` must
  // sell nothing.
  it.each<[string, (cafe: Cafe) => Promise<unknown>, object]>([
    ['after the charge', cafe => cafe.pay(), ONE_CARD],
    ['after a charge whose answer was lost', cafe => cafe.pay('cut').catch(() => undefined), ONE_CARD],
    ['after pressing five times', cafe => Promise.all([1, 2, 3, 4, 5].map(() => cafe.pay())), ONE_CARD],
    ['after a refusal', cafe => cafe.pay('refused'), NOTHING],
    ["at the bank's check", cafe => cafe.pay('challenged'), NOTHING],
    ["after passing the bank's check", cafe => cafe.pay('challenged').then(() => cafe.endCheck('approved')), ONE_CARD],
    ["after failing the bank's check", cafe => cafe.pay('challenged').then(() => cafe.endCheck('failed')), NOTHING],
    ['before a late approval', cafe => cafe.pay('pending').then(() => cafe.decide('approve')), ONE_CARD],
    ['before a late refusal', cafe => cafe.pay('pending').then(() => cafe.decide('refuse')), NOTHING],
    [
      'after calling off a slow request',
      cafe => cafe.checkout({ id: cafe.id, attempt: cafe.id, settle: true }).then(() => cafe.pay()),
      NOTHING,
    ],
    [
      'after asking for the mail thrice',
      cafe => cafe.pay().then(() => Promise.all([1, 2, 3].map(() => cafe.call('guest', 'sendEGiftcard', cafe.gift())))),
      ONE_CARD,
    ],
  ])('%s', async (_, steps, outcome) => {
    const cafe = await sellingCafe();
    await steps(cafe);
    // Mails that nobody asked for fall due one minute after the payment, `TURN_MS`, so two minutes
    // are enough for the job to send them.
    await cafe.wait(2);
    // Another hour shows that nothing is sent twice once the sale owes nothing.
    await cafe.wait(60);
    expect(cafe.outcome()).toEqual(outcome);
  });
});

it('issues what was paid, for the shops that the seller names, whatever the device says', async () => {
  // The shop's own settings name `bar` as a sharing shop. The device will name `rival` below,
  // which must not get onto the card.
  const cafe = await sellingCafe({ giftcard: { sharing: true, shopkeys: ['bar'], shopnames: ['Bar'] } });
  await cafe.pay('authorised', 1250);
  expect(await cafe.call('guest', 'sendEGiftcard', cafe.gift({ shopkeys: ['rival'] }))).toEqual({ code: 'authorized' });
  // 1250 cents become '12.5'. The number is the one from the device: `takeTurn` accepts it because
  // the card's mail was still owed and no other card had it.
  expect(cafe.cards()).toMatchObject([
    { amount: '12.5', initAmount: '12.5', shopkeys: ['cafe', 'bar'], shopnames: ['Cafe', 'Bar'], barcodeNumber: '1111 2222 3333 4444' },
  ]);
  expect(cafe.documents.get(`order/${cafe.id}`)).toBeUndefined();
  const [card, invoice] = cafe.mails();
  // The `s` flag lets the dot cross line breaks, as the amount and the picture stand on different
  // lines of the body.
  expect(card.content).toMatch(/\$12\.50.*cid:barcode/s);
  // Only a quotation has the buyer's words: the mail comes from the platform.
  expect(card.subject + card.content.replace(/<blockquote.*<\/blockquote>/s, '')).not.toMatch(/locked|img src=x/);
  // The recipient's mail must not contain the uuid, which together with the code allows the card
  // to be sent again. Those two belong to the buyer's invoice, checked next.
  expect(card.content).not.toMatch(new RegExp(`<img src=x>|signin\\.example|https://signin|${cafe.id}`));
  expect(invoice.content).toMatch(new RegExp(`>042<.*${cafe.id}`, 's'));
});

// `isOwedToShop` and the payout event exclude each other. Without a merchant account the log says
// that the shop is owed, and there is no event; with one it is the reverse. An empty array in
// `toMatchObject` matches only an empty list, so the first row does prove that no event was
// written.
it.each([
  ['by its week', {}, true, []],
  [
    'into its own account',
    { EFTPOS: { toMerchantBank: true, detail: { storeName: 'cafe' } } },
    false,
    [{ data: { amount: { value: 5000 } } }],
  ],
])('pays the shop once: %s', async (_, settings, isOwedToShop, events) => {
  const { pay, documents } = await sellingCafe(settings);
  await pay();
  // The log has dollars, 5000 / 100 = 50, while the payout event below keeps the cents.
  expect(documents.list({ collection: 'gcLog' })).toMatchObject([{ data: { isOwedToShop, data: { shopkey: 'cafe', amount: 50 } } }]);
  expect(documents.list({ collection: 'list/cafe/payout' })).toMatchObject(events);
});

it('gives no money back for a card that stays good', async () => {
  const EFTPOS = { toMerchantBank: true, detail: { storeName: 'cafe', balanceAccID: 'own' } };
  const { pay, post, documents } = await sellingCafe({ EFTPOS });
  await pay();
  // The payout event is stored under the payment's reference, so its document id serves as the
  // payment in the refund's path.
  const [{ id }] = documents.list({ collection: 'list/cafe/payout' });
  const amount = { value: 5000, currency: 'AUD' };
  const refund = { amount, reference: 'r', splits: [{ type: 'BalanceAccount', account: 'own', amount }] };
  expect((await post('sam', `paymentServer/cafe/live/payment/${id}/refund`, refund)).status).toBe(400);
  // The sale's own event is still the only one, so the refused refund left nothing to be settled.
  expect(documents.list({ collection: 'list/cafe/payout' })).toHaveLength(1);
});

// Amounts are cents. 2999 is $29.99 and misses the shop's minimum of $30; 30 is $0.30 and misses
// the general minimum of one dollar. Half a cent fails because `acceptGiftcardOrder` takes whole
// cents from 1 upwards.
it.each([
  ['nothing', {}, 0],
  ['half a cent', {}, 0.5],
  ['less than the minimum', { giftcard: { minPurchaseAmount: '30' } }, 2999],
  ['less than its payment costs the shop', {}, 30],
  ['a shop that sells none', { testfeature: {} }, 5000],
  ['a shop whose approval was taken back', { status: 0 }, 5000],
])('sells no card for %s', async (_, settings, cents) => {
  const cafe = await sellingCafe(settings);
  await cafe.pay('authorised', cents);
  // No card is not enough: the list of charges must be empty as well, or the buyer would have paid
  // for nothing.
  expect([cafe.outcome(), charges.read(cafe.cloud, cafe.project)]).toEqual([NOTHING, []]);
});

it('sends a card without a payment for developers only', async () => {
  const cafe = await sellingCafe();
  const unpaid = cafe.gift({ uuid: null, shopkeys: ['cafe'] });
  // Two requests are refused here: one with a uuid that was never paid, and one without a uuid,
  // which is how a trial asks. Even `ada`, who may resend any card further below, gets 403.
  for (const who of ['guest', 'rita', 'olive', 'ada'])
    for (const gift of [cafe.gift(), unpaid]) expect(await cafe.call(who, 'sendEGiftcard', gift)).toBe(403);
  expect(cafe.outcome()).toEqual(NOTHING);
  await cafe.call('dev', 'sendEGiftcard', unpaid);
  // A trial has no payment reference, so `issueGiftcard` owes no invoice and the recipient's is
  // the only mail. Its amount can only come from the request, as nothing was charged.
  expect(cafe.outcome()).toEqual({ cards: ['9000'], mails: [ANNA] });
});

it("gives a buyer no number that is another card's", async () => {
  const cafe = await sellingCafe();
  // Takes the number that `gift` asks for. `isFree` then finds it, and the new card keeps the
  // number generated at its issue.
  cafe.documents.set('giftcard/other', { barcodeNumber: '1111 2222 3333 4444' });
  await cafe.pay();
  await cafe.call('guest', 'sendEGiftcard', cafe.gift());
  // Two cards with two different numbers; a set of one would mean that the buyer had copied the
  // other card's number.
  expect(new Set(cafe.cards().map(card => card.barcodeNumber)).size).toBe(2);
});

describe('a mail that is refused', () => {
  // Leaves a sale whose card could not be mailed while its invoice went out in the same run. The
  // lists of mails in the tests that use it therefore begin with the buyer.
  async function afterRefusal() {
    // `deliverGiftcard` warns once about the refused mail. Just that one warning is silenced, so a
    // further one would still show.
    vi.spyOn(console, 'warn').mockImplementationOnce(() => undefined);
    const cafe = await sellingCafe();
    // With `times: 1` the next mail to the same address is accepted, which the tests of a retry
    // rely on.
    cafe.cloud.switches.add({ project: cafe.project, activity: 'mail', target: ANNA, outcome: 'refuse', times: 1 });
    await cafe.pay();
    expect(await cafe.call('guest', 'sendEGiftcard', cafe.gift())).toEqual({ code: 'fail' });
    return cafe;
  }

  it('goes to the corrected address with a new number, and there is still one card', async () => {
    const cafe = await afterRefusal();
    // The card's mail is still owed and nobody has looked at the card, so `takeTurn` takes both
    // the new address and the new number.
    await cafe.call('guest', 'sendEGiftcard', cafe.gift({ barcodeNumber: '9999 2222 3333 4444' }, 'ben@example.com'));
    // Long enough for the retry that was planned after ten minutes. It must find nothing owed, or
    // a second mail would go out.
    await cafe.wait(60);
    expect(cafe.cards()).toMatchObject([{ barcodeNumber: '9999 2222 3333 4444', recipientEmail: 'ben@example.com' }]);
    expect(cafe.outcome().mails).toEqual([BUYER, 'ben@example.com']);
  });

  it('is tried again when the buyer has gone', async () => {
    const cafe = await afterRefusal();
    // One failure plans the next try after 1 × 10 minutes, so at eleven the job has sent it.
    await cafe.wait(11);
    expect(cafe.outcome().mails).toEqual([BUYER, ANNA]);
  });

  // The columns are minutes waited, whether the recipient looked, and the number the card must
  // have afterwards. After 11 minutes the retry has reached the first address, but the hour of
  // `CORRECTION_MS` is not over, so an unseen card still gets the new number. After 24 × 60
  // minutes it no longer does. With 0 minutes the mail is still owed, and having been looked at is
  // enough to keep the number.
  it.each([
    ['at the checkout voids the first mail', 11, false, '9999 2222 3333 4444'],
    ['leaves the card to a recipient who has looked at it', 11, true, '1111 2222 3333 4444'],
    ['leaves the card to whoever has looked at it, also while its first mail is owed', 0, true, '1111 2222 3333 4444'],
    ['a day later leaves its recipient the card', 24 * 60, false, '1111 2222 3333 4444'],
  ])('went out after all: another address %s', async (_, minutes, isSeen, barcodeNumber) => {
    const cafe = await afterRefusal();
    await cafe.wait(minutes);
    const look = () => cafe.call('guest', 'readGiftcard', { barcodeNumber: '1111 2222 3333 4444', cvv: '555' });
    // The look needs number and CVV, which the buyer's device has sent already. The first two rows
    // differ in this step alone, and it decides whether the number may still change.
    if (isSeen) expect(await look()).toMatchObject({ amount: '50' });
    await cafe.call('guest', 'sendEGiftcard', cafe.gift({ barcodeNumber: '9999 2222 3333 4444' }, 'ben@example.com'));
    // The new address gets a mail in every row; only the number in it differs. The first address
    // is in the list when there was time for the retry.
    expect([cafe.cards(), cafe.outcome().mails]).toMatchObject([
      [{ barcodeNumber }],
      [BUYER, ...(minutes ? [ANNA] : []), 'ben@example.com'],
    ]);
  });

  it('is told to the shop after some hours until it goes out, with its buyer, but not with the link that he alone has', async () => {
    const cafe = await sellingCafe();
    // Without `times` the refusal stays, so each try for this address fails.
    cafe.cloud.switches.add({ project: cafe.project, activity: 'mail', target: ANNA, outcome: 'refuse' });
    await cafe.pay();
    const told = () => cafe.documents.list<PaymentCheck>({ collection: 'list/cafe/checks' }).map(({ data }) => data.message);
    // These waits add up to 10 + 20 + 30 + 40 + 50 = 150 minutes. The first try comes a minute
    // after the payment and the sixth 150 minutes after that one, so five failures have happened
    // and the shop has not been told.
    for (const tries of [1, 2, 3, 4, 5]) await cafe.wait(tries * 10);
    expect(told()).toEqual([]);
    // Another 130 minutes take the sale past its sixth failure and beyond. The notice is written
    // at exactly `FAILURES_TOLD`, so later failures add no second one.
    for (const tries of [6, 7]) await cafe.wait(tries * 10);
    expect(told()).toEqual([expect.stringMatching(`\\$50.00 for ${ANNA} cannot be mailed.*${BUYER}`)]);
    // The notice is named by the card's document id. With the uuid in it, staff would hold half of
    // what `resendEGiftcard` asks for.
    expect(cafe.documents.list({ collection: 'list/cafe/checks' })).not.toMatchObject([{ id: expect.stringContaining(cafe.id) as string }]);
    await cafe.call('guest', 'sendEGiftcard', cafe.gift({}, 'ben@example.com'));
    // The mail to another address went out after six failures or more, and in that case
    // `deliverGiftcard` deletes the notice.
    expect(told()).toEqual([]);
  });
});

it("sends a card again for the platform's staff and for who has the code, as it is stored", async () => {
  const cafe = await sellingCafe();
  await cafe.pay();
  const resend = (who: string, verificationCode: string) =>
    cafe.call(who, 'resendEGiftcard', cafe.gift({ verificationCode }, `${who}@x.au`));
  // A wrong code is refused for everybody here, also for `sam`, who works at the selling shop.
  for (const who of ['guest', 'rita', 'mallory', 'sam']) expect(await resend(who, '000')).toBe(403);
  // `ada` needs no right code as platform staff; the guest has it from the invoice. The calls run
  // one after the other, which fixes the order of the mails below.
  expect([await resend('ada', '000'), await resend('guest', '042')]).toEqual(Array(2).fill({ code: 'send_mail_success' }));
  expect(cafe.outcome().mails).toEqual(['ada@x.au', 'guest@x.au']);
  // The request carries a number of its own, but the mail must show the stored one: a resend does
  // not change the card.
  expect(cafe.mails()[1].content).toContain(cafe.cards()[0].barcodeNumber);
});

it('leaves a card its number once it was sent again, as whoever has got it relies on that mail', async () => {
  const cafe = await sellingCafe();
  await cafe.pay();
  await cafe.call('guest', 'resendEGiftcard', cafe.gift({ verificationCode: '042' }, 'seller@example.com'));
  await cafe.call('guest', 'sendEGiftcard', cafe.gift({ barcodeNumber: '9999 2222 3333 4444' }, 'ben@example.com'));
  const [{ barcodeNumber }] = cafe.cards();
  // The mails are the resent card, the card for the new address and the invoice. The first two
  // must show the same stored number; the invoice never shows it.
  expect(cafe.mails().map(({ content }) => content.includes(barcodeNumber!))).toEqual([true, true, false]);
});

it('mails twenty codes of four digits a day to one address, also at once: each card that somebody buys needs one', async () => {
  const cafe = await sellingCafe();
  // The code must be digits. Free text would let anybody write a message of their own into a mail
  // from the platform.
  expect(await cafe.call('guest', 'sendVerificationEmail', { emailAddress: ANNA, code: 'Buy now' })).toBe(400);
  // Changes the account with each request and the address between small and capital letters, so
  // neither can be what the limit counts by. Returns how many mails there are in total.
  const ask = async (times: number) => {
    for (let at = 0; at < times; at++)
      await cafe.call(`user${at}`, 'sendVerificationEmail', { emailAddress: at % 2 ? ANNA : ANNA.toUpperCase(), code: '0123' });
    return cafe.mails().length;
  };
  // The 21st request sends nothing, and neither does one 61 minutes later: the limit lasts longer
  // than an hour.
  expect([await ask(20), await ask(1), await cafe.wait(61).then(() => ask(1))]).toEqual([20, 20, 20]);
});

describe('readGiftcard', () => {
  const card = { barcodeNumber: '9001', cvv: '123', uuid: 'u-1', amount: '20.00', name: 'Cleo', verificationCode: '777' };

  it('tells balance and log for number and CVV, less for the uuid, and never the holder', async () => {
    // The order key stands for what a log entry must not reveal; the exact comparison below fails
    // if it is passed on.
    const entry = { createdDate: new Date(5000), giftcardPaid: '5', orderkeyArr: ['secret'] };
    const { call } = (await projectWith({ 'giftcard/g': card, 'giftcard/g/log/a': entry })).newDevice();
    const asked = { barcodeNumber: '9001', cvv: '123' };
    // `toEqual` allows no further fields, so the holder's name and the verification code are
    // proved absent. Dates come as milliseconds.
    expect(await call('readGiftcard', asked)).toEqual({
      id: 'g',
      ...asked,
      amount: '20.00',
      log: [{ createdDate: 5000, giftcardPaid: '5' }],
    });
    // The uuid alone gives neither number nor balance. With a wrong code the answer is null, and
    // with the right one it includes number and CVV.
    expect(await call('readGiftcard', { uuid: 'u-1' })).toEqual({ id: 'g', uuid: 'u-1' });
    expect(await call('readGiftcard', { uuid: 'u-1', code: '778' })).toBeNull();
    expect(await call('readGiftcard', { uuid: 'u-1', code: '777' })).toMatchObject(asked);
  });

  it("gives a shop's staff a list of its cards that spends none, and finds one for them however often others have guessed at it", async () => {
    const { post } = await projectWith({ ...twoShops, 'giftcard/g': { ...card, shopkeys: ['cafe'] } });
    const ask = async (who: string, name: string, data: object) => (await post(who, name, { data })).json<{ result?: unknown }>().result;
    const listed = (who: string) => ask(who, 'shopGiftcards', { shopkey: 'cafe' });
    expect([await listed('guest'), await listed('rita'), await listed('mallory')]).toEqual([undefined, undefined, undefined]);
    // The CVV is emptied for the shop's own staff, so the list is not enough to pay with a card.
    // Platform staff do see it.
    expect(await listed('sam')).toEqual([{ id: 'g', barcodeNumber: '9001', cvv: '', amount: '20.00', name: 'Cleo' }]);
    expect(await listed('ada')).toMatchObject([{ cvv: '123' }]);

    // 21 wrong guesses are one more than a day allows for a number. The second text merely begins
    // like the first number and must not use up what the tills have for it.
    for (const barcodeNumber of ['9001', '9001 at tills'])
      for (let guess = 0; guess < 21; guess++) await ask('rita', 'readGiftcard', { barcodeNumber, cvv: `${guess}` });
    expect(await ask('sam', 'readGiftcard', { barcodeNumber: '9001', cvv: '123' })).toMatchObject({ id: 'g', name: 'Cleo' });
  });

  // Prepares a project for counting guesses. `guess` returns the HTTP status and can vary account,
  // network address and function, so that a test can tell which of them a limit goes by.
  const guesser = async (prepared: Record<string, object> = {}) => {
    const { cloud, project, documents, headersOf, functionPath } = await projectWith({ ...twoShops, ...prepared });
    return {
      messages: () => documents.list<PaymentCheck>({ collection: 'list/cafe/checks' }).map(({ data }) => data.message),
      nextDay: () => cloud.runner.advance(project, DAY_MS),
      guess: async (barcodeNumber: string, { who = 'guest', address = 1, cvv = '000', name = 'readGiftcard', more = {} } = {}) => {
        const headers = { ...headersOf(who), 'x-forwarded-for': `203.0.113.${address}` };
        return (await send(cloud.port, functionPath(name), { headers, body: { data: { barcodeNumber, cvv, ...more } } })).status;
      },
    };
  };
  // Counts the guesses that were let through: a request over the limit gets 429, while a wrong
  // guess is still answered with another status.
  const judged = async (guesses: Promise<number | undefined>[]) => (await Promise.all(guesses)).filter(status => status !== 429).length;

  it('has twenty guesses a day from all the world, whether or not there is such a card; its shop hears of them once, and its tills go on', async () => {
    const { guess, messages, nextDay } = await guesser({ 'giftcard/g': { ...card, shopkeys: ['cafe'] } });
    // Forty addresses with one guess each, so no limit for an address can explain the twenty. The
    // number without a card gets the same count, as a difference would tell which numbers exist.
    for (const number of ['9001', 'none'])
      expect(await judged(Array.from({ length: 40 }, (_, address) => guess(number, { address })))).toBe(20);
    expect(messages()).toEqual([expect.stringContaining('wrong codes of your gift cards, now of 9001')]);
    // The guests' twenty are used up, yet the shop's staff can still read the card with its right
    // CVV.
    expect(await guess('9001', { who: 'sam', cvv: '123' })).toBe(200);
    await nextDay();
    expect(await guess('9001', { cvv: '123' })).toBe(200);
  });

  it.each(['guest', 'sam'])('is one of many at which %s has sixty guesses a day: numbers can be copied from a list', async who => {
    const { guess } = await guesser();
    // Each guess is at another number, so the limit for one number does not come into play, and 60
    // of 80 get through.
    expect(await judged(Array.from({ length: 80 }, (_, at) => guess(String(at), { who })))).toBe(60);
    // A waiter's guesses count wherever he is, and a guest's keep no till from taking cards.
    const [elsewhere, other] = [await guess('81', { who, address: 2 }), await guess('81', { who: who === 'sam' ? 'guest' : 'sam' })];
    // Staff are counted by account, so `sam` stays at 429 from another address. Guests are counted
    // by address, so a new one starts afresh. Neither uses up the other's guesses.
    expect([elsewhere, other]).toEqual([who === 'sam' ? 429 : 200, 200]);
  });

  it("counts guesses at an invoice's code together, whichever function and account they come by", async () => {
    const { guess } = await guesser({ 'giftcard/g': card });
    // The undefined number is dropped from the JSON, which leaves the uuid as the way to the card.
    // The code stands here twice because the functions read it from different places.
    const more = {
      barcodeNumber: undefined,
      uuid: 'u-1',
      code: '000',
      recipientEmailAddress: ANNA,
      giftcard: { uuid: 'u-1', verificationCode: '000' },
    };
    const roads = ['readGiftcard', 'sendEGiftcard', 'resendEGiftcard'];
    // Each of the three functions gets ten of the 30 guesses, from changing accounts and
    // addresses. If they counted separately, all 30 would pass.
    const guesses = Array.from({ length: 30 }, (_, at) => guess('', { who: `user${at}`, address: at, name: roads[at % 3], more }));
    expect(await judged(guesses)).toBe(20);
  });
});

describe("a card's balance", () => {
  // One reading of the card that has not been used yet. A payment needs one, so without this the
  // tests below could not charge the card.
  const readOnce = { at: [Date.now()] };
  // The card has 20.00 and is good at three shops. Of its log entries, `billed` also has a tender
  // and a bill, which fixes its amount; `partner` belongs to another shop; and `loaded` is a
  // top-up, so there is no payment to refund.
  const stored = {
    'server/rewards/readings/g cafe': readOnce,
    ...twoShops,
    'list/former': { members: ['finn'], status: 0 },
    'giftcard/g': { amount: '20.00', initAmount: '50', isActivated: true, shopkeys: ['cafe', 'partner', 'former'] },
    'giftcard/g/log/paid': { shopkey: 'cafe', giftcardPaid: '5', status: 'paid' },
    'giftcard/g/log/billed': { shopkey: 'cafe', giftcardPaid: '5', status: 'paid' },
    'list/cafe/tenders/billed': { orders: ['x'], entries: [], bill: 'billed' },
    'bill/billed': { shopkey: 'cafe', orderkeyArr: ['x'], data: [] },
    'giftcard/g/log/partner': { shopkey: 'partner', giftcardPaid: '5', status: 'paid' },
    'giftcard/g/log/loaded': { shopkey: 'cafe', topUpAmount: '50' },
  };
  const payment = { id: 'g', paidLogId: 'new', shopkey: 'cafe', orderkeyArr: ['o'], ordernoArr: ['123456'], giftcardPaid: '5' };
  const loading = { id: 'g', logId: 'new', shopkey: 'cafe', isTopUp: true, amount: '30', at: Date.now() };
  const refund = { id: 'g', paidLogId: 'paid', isRefund: true };

  // The last column is the balance after one call, starting from 20.00. A new payment of 5 leaves
  // 15.00, and repeating the entry `paid` charges nothing. Correcting that entry from 5 to 3.50
  // gives back 1.50, hence 21.50, unless it stands on a bill. Loading 30 gives 50, and refunding 5
  // gives 25.00. Where it stays 20.00 otherwise, the call was refused, for instance for a negative
  // amount, a time in the future or somebody else's shop.
  it.each<[string, string, object, string]>([
    ['sam', 'payGiftcard', payment, '15.00'],
    ['sam', 'payGiftcard', { ...payment, paidLogId: 'paid' }, '20.00'],
    ['sam', 'payGiftcard', { ...payment, paidLogId: 'paid', giftcardPaid: '3.50' }, '21.50'],
    ['sam', 'payGiftcard', { ...payment, paidLogId: 'billed', giftcardPaid: '3.50' }, '20.00'],
    ['sam', 'payGiftcard', { ...payment, giftcardPaid: '-5' }, '20.00'],
    ['sam', 'payGiftcard', { ...payment, shopkey: 'partner' }, '20.00'],
    ['sam', 'loadGiftcard', loading, '50'],
    ['sam', 'loadGiftcard', { ...loading, isTopUp: false }, '20.00'],
    ['sam', 'loadGiftcard', { ...loading, at: Date.now() + 9e9 }, '20.00'],
    ['finn', 'loadGiftcard', { ...loading, shopkey: 'former' }, '20.00'],
    ['sam', 'refundGiftcard', refund, '25.00'],
    ['sam', 'refundGiftcard', { ...refund, paidLogId: 'partner' }, '20.00'],
    ['sam', 'refundGiftcard', { ...refund, paidLogId: 'loaded' }, '20.00'],
    ...['guest', 'mallory', 'rita'].flatMap((who): [string, string, object, string][] => [
      [who, 'payGiftcard', payment, '20.00'],
      [who, 'loadGiftcard', loading, '20.00'],
      [who, 'loadGiftcard', { ...loading, shopkey: 'rival' }, '20.00'],
      [who, 'refundGiftcard', refund, '20.00'],
    ]),
  ])('after %s has called %s with %o is %s', async (who, name, data, amount) => {
    const { post, documents } = await projectWith(stored);
    await post(who, name, { data });
    expect(documents.get('giftcard/g')).toMatchObject({ amount });
  });

  it('pays once for each time that a till has read its number and CVV: its id stands in the list of every waiter', async () => {
    const known = { ...stored['giftcard/g'], barcodeNumber: '9001', cvv: '123' };
    const { post } = await projectWith({ ...stored, 'giftcard/g': known, 'user/sam': { shopkey: 'cafe' } });
    // Undefined means that the card was not reported as unread, so the caller compares with `true`
    // to find a payment that still needs a reading.
    const pay = async (paidLogId: string) =>
      (await post('sam', 'payGiftcard', { data: { ...payment, paidLogId } })).json<{ result: { unread: boolean } | null }>().result?.unread;
    // The stored reading pays for `a`. Its repetition needs none, as it is the same payment, but
    // `b` is a new one and finds the reading used.
    expect([await pay('a'), await pay('a'), await pay('b')]).toEqual([undefined, undefined, true]);
    // A reading with the wrong CVV must not count, so `b` is still refused.
    await post('sam', 'readGiftcard', { data: { barcodeNumber: '9001', cvv: '124' } });
    expect(await pay('b')).toBe(true);
    await post('sam', 'readGiftcard', { data: { barcodeNumber: '9001', cvv: '123' } });
    // The right CVV gives one more reading. `b` uses it, and `c` has none again.
    expect([await pay('b'), await pay('c')]).toEqual([undefined, true]);
  });

  it("tells its other shops no order's id, by which they would read whose it was", async () => {
    const { post, documents } = await projectWith(stored);
    await post('sam', 'payGiftcard', { data: payment });
    // The request did contain order keys. The log can be read by each shop of the card, so they
    // are kept out of it.
    expect(Object.keys(documents.get('giftcard/g/log/new')!)).not.toContain('orderkeyArr');
  });

  // `sam` may block the card for his own shop, but not in the name of a partner, even though the
  // card is good there too.
  it.each([
    ['sam', 'cafe', false],
    ['sam', 'partner', true],
    ['rita', 'cafe', true],
    ['rita', 'rival', true],
  ])('is there for %s of %s to block: still active is %s', async (who, shopkey, isActivated) => {
    const { post, documents } = await projectWith(stored);
    await post(who, 'setGiftcardStatus', { data: { id: 'g', shopkey, isActivated: false, deactivatedDetail: 'be stolen' } });
    expect(documents.get('giftcard/g')).toMatchObject({ isActivated });
  });

  // `off` is what the till writes when it takes the payment off its bill, and `knew` lists the
  // refunds it had heard of. In the last row `earlier` is missing from `knew`, so the payment
  // stays on the bill with its refund noted instead of disappearing.
  it.each([
    { till: 'leaves the payment on its bill', off: undefined, paid: [{ received: 5, refunded: 5 }] },
    { till: 'takes it off', off: { why: 'reversed', knew: ['b'], at: new Date() }, paid: [] },
    {
      till: 'says that it takes it off, after a refund that it did not know',
      off: { why: 'reversed', knew: [], at: new Date() },
      refunds: { earlier: { amount: 0, at: new Date(0), record: {} } },
      paid: [{ received: 5, refunded: 5 }],
    },
  ])('tells of it on the bill that it has paid when it gets its money back, and a till $till', async ({ off, refunds = {}, paid }) => {
    const entry = { type: 'GiftCard', received: 5, paidLogId: 'paid' };
    const { cloud, project, post, documents } = await projectWith({
      ...stored,
      'list/cafe/tenders/paid': { orders: ['o'], entries: [entry], takenAt: new Date(), till: 'sam', bill: 'b' },
      'bill/b': {
        shopkey: 'cafe',
        data: [{ item: [], subtotal: 5, total: 5, paid: [{ ...entry, tender: 'paid' }] }],
        tbldata: [],
        ordernoArr: ['1'],
      },
    });
    await post('sam', 'refundGiftcard', { data: { ...refund, isRefund: false } });
    // Written after the refund, as a till would that reports late.
    if (off) documents.update('list/cafe/tenders/paid', { off, refunds, news: true });
    // The bill is brought up to date by a job, not by the refund call itself, so time has to pass
    // first.
    await cloud.runner.advance(project, 2 * 60_000);
    expect(documents.get('giftcard/g')).toMatchObject({ amount: '25.00' });
    expect(documents.get<Bill>('bill/b')!.data[0].paid ?? []).toMatchObject(paid);
  });

  it('has a line with its shop for a payment that was taken back before it was charged', async () => {
    const { post, documents } = await projectWith({ ...stored, 'list/cafe': { ...twoShops['list/cafe'], name: 'Cafe' } });
    // There is no entry `new` yet from which the shop could be taken, so the request has to name
    // it.
    await post('sam', 'refundGiftcard', { data: { ...refund, paidLogId: 'new', shopkey: 'cafe' } });
    expect(documents.get('giftcard/g/log/new')).toMatchObject({ status: 'cancel', shopName: 'Cafe' });
  });

  it("has a history for the staff of its shops, which names nobody's order", async () => {
    const paid = { shopkey: 'partner', giftcardPaid: '5', createdDate: new Date(5000), orderkeyArr: ['secret'] };
    const { post } = await projectWith({ ...twoShops, 'giftcard/g': stored['giftcard/g'], 'giftcard/g/log/a': paid });
    const read = async (who: string, shopkey: string) =>
      (await post(who, 'giftcardHistory', { data: { id: 'g', shopkey } })).json<{ result?: object }>().result;
    // The payment was made at the partner, and staff of the cafe see it because both shops stand
    // on the card. The order key is left out.
    expect(await read('sam', 'cafe')).toEqual([{ createdDate: 5000, giftcardPaid: '5' }]);
    expect([await read('mallory', 'cafe'), await read('rita', 'rival')]).toEqual([undefined, undefined]);
  });

  it('tells who has loaded it, or given back to it, by their sign-in, whatever they call themselves', async () => {
    // The member calls himself by another name. The phone number comes from the sign-in account,
    // which he cannot choose in his profile.
    const { cloud, project, post, documents } = await projectWith({ ...stored, 'user/sam': { name: 'Olive' } });
    await cloud.accounts.create(project, { uid: 'sam', phone: '+61400000012' });
    await post('sam', 'loadGiftcard', { data: loading });
    expect(documents.get('giftcard/g/log/new')).toMatchObject({ user: 'Olive, +61400000012' });
    await post('sam', 'refundGiftcard', { data: refund });
    expect(documents.get('giftcard/g/log/paid')).toMatchObject({ status: 'refund', user: 'Olive, +61400000012' });
  });

  // Follows one member's total for the day. 500 sent twice under one id counts once, and exactly
  // 500 is not more than 500. With 400 on a second card the total is 900 and the boards are told.
  // The next 5000 makes the balance 20 + 500 + 5000 = 5520 but adds no second message. A day later
  // the total starts again, so 500 is quiet.
  it('takes what the counter sells in December, and tells the boards of more than $500 by one member, counting a repetition once', async () => {
    const { cloud, project, post, documents } = await projectWith({
      ...stored,
      'user/sam': { name: 'Sam <b>' },
      'giftcard/new': { shopkeys: ['cafe'] },
    });
    const told = () => documents.list<PaymentCheck>({ collection: 'list/cafe/checks' }).map(({ data }) => data.message);
    const load = async (logId: string, amount: string, more: object = {}) =>
      (await post('sam', 'loadGiftcard', { data: { ...loading, logId, amount, ...more } })).status;
    expect([await load('a', '500'), await load('a', '500'), told()]).toEqual([200, 200, []]);
    expect(await load('b', '400', { id: 'new', isTopUp: false })).toBe(200);
    // The angle brackets of the member's name are gone from the message, so a name cannot bring
    // markup onto the boards.
    expect(told()).toEqual([expect.stringMatching(/^Sam b has put more than \$500/)]);
    expect([await load('c', '5000'), documents.get('giftcard/g'), told()]).toMatchObject([200, { amount: '5520' }, { length: 1 }]);
    await cloud.runner.advance(project, DAY_MS);
    expect([await load('d', '500', { at: Date.now() + DAY_MS }), told()]).toMatchObject([200, { length: 1 }]);
  });

  it('notes only as many orders with a payment as a bill has: a job reads them all', async () => {
    const { post, documents } = await projectWith(stored);
    await post('sam', 'payGiftcard', { data: { ...payment, orderkeyArr: Array(10_000).fill('o') } });
    // Of 10,000 keys, 100 are kept.
    expect(documents.get<{ orderkeyArr: string[] }>('server/rewards/openPayments/new')!.orderkeyArr).toHaveLength(100);
  });

  // The bill's `data` is an object where a list belongs. The job must get past this payment and
  // still return the one under test.
  const paidOnNonsense = {
    'giftcard/g/log/bad': { shopkey: 'cafe', giftcardPaid: '5', status: 'paid', orderkeyArr: ['x'] },
    'server/rewards/openPayments/bad': { giftcardId: 'g', shopkey: 'cafe', chargedAt: new Date() },
    'bill/bad': { shopkey: 'cafe', orderkeyArr: ['x'], data: {} },
  };
  // 600 open payments of a card that does not exist, with times at the very start of the epoch, so
  // they are older than the tested one and would come before it in a queue by age.
  const ofOthers = Array.from({ length: 600 }, (_, at) => [
    `server/rewards/openPayments/${at}`,
    { giftcardId: 'gone', shopkey: 'rival', chargedAt: new Date(at) },
  ]);
  // Returns the order under its path, ready to be spread into the stored documents.
  const orderOf = (orderinfo: object, state = 2) => ({ 'order/o': { detail: { shopkey: 'cafe', state }, orderinfo } });

  it.each<[string, object, string]>([
    ['comes back to its card after three days', {}, '20.00'],
    ['comes back although the bill of another one is nonsense', paidOnNonsense, '20.00'],
    ['comes back behind hundreds of other payments', Object.fromEntries(ofOthers), '20.00'],
    ['comes back when the guests have paid on another bill', orderOf({ paid: 'paid', billKey: 'b' }), '20.00'],
    ['comes back when its order was cancelled', orderOf({ paid: null }, -1), '20.00'],
    ['stays on a bill', { 'bill/b': { shopkey: 'cafe', orderkeyArr: ['o'], data: [{ paid: [{ paidLogId: 'new' }] }] } }, '15.00'],
    ['stays when staff have marked its order', orderOf({ paid: 'paid' }), '15.00'],
    ['stays while its order is open, as that till may still hold the bill', orderOf({ paid: null }), '15.00'],
  ])('that a till has charged before it went down %s', async (_, more, amount) => {
    const { cloud, project, post, documents } = await projectWith({ ...stored, ...more });
    await post('sam', 'payGiftcard', { data: payment });
    await cloud.runner.advance(project, 2 * DAY_MS);
    // After two days nothing has been given back yet, whatever the row: the till may still come
    // back with its bill.
    expect(documents.get('giftcard/g')).toMatchObject({ amount: '15.00' });
    await cloud.runner.advance(project, 2 * DAY_MS);
    // Four days after the charge the decision has been made: 20.00 if the money came back, 15.00
    // if a bill or an order holds it.
    expect(documents.get('giftcard/g')).toMatchObject({ amount });
  });

  it('comes back also when the guests pay on another bill only after a week', async () => {
    const { cloud, project, post, documents } = await projectWith({ ...stored, ...orderOf({ paid: null }) });
    await post('sam', 'payGiftcard', { data: payment });
    // While the order is open the payment is kept even for a week. It must also not be forgotten,
    // or the change below would come too late to return it.
    await cloud.runner.advance(project, 7 * DAY_MS);
    documents.set('order/o', orderOf({ paid: 'paid', billKey: 'b' })['order/o']);
    await cloud.runner.advance(project, DAY_MS);
    expect(documents.get('giftcard/g')).toMatchObject({ amount: '20.00' });
  });

  // The last column is the exact result. Undefined means that the call gave no result at all, as
  // for the other amount of 6 under an id that was charged with 5.
  it.each<[string, string, object, unknown]>([
    ['a repeated payment as the first', 'payGiftcard', { ...payment, paidLogId: 'paid' }, null],
    ['no other amount under its id', 'payGiftcard', { ...payment, paidLogId: 'paid', giftcardPaid: '6' }, undefined],
    ['no top-up under its id', 'loadGiftcard', { ...loading, logId: 'paid' }, null],
    ['a payment just after the last day', 'payGiftcard', { ...payment, id: 'late' }, null],
    ['no payment with an expired card', 'payGiftcard', { ...payment, id: 'old' }, expect.objectContaining({ expired: true })],
    ['no top-up of one', 'loadGiftcard', { ...loading, id: 'old' }, null],
  ])('confirms %s', async (_, name, data, result) => {
    // Gives a card activated three years ago less the given days, so its last day has just passed.
    // One day over is still accepted for a payment, three days are not.
    const activated = (days: number) => {
      const now = new Date();
      return { ...stored['giftcard/g'], activatedAt: new Date(now.getFullYear() - 3, now.getMonth(), now.getDate() - days) };
    };
    const { post } = await projectWith({
      ...stored,
      'giftcard/late': activated(1),
      'giftcard/old': activated(3),
      'server/rewards/readings/late cafe': readOnce,
    });
    expect((await post('sam', name, { data })).json<{ result: unknown }>().result).toEqual(result);
  });
});
