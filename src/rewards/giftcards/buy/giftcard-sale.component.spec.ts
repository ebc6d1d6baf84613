/*
 * Plays the gift card sale on a test device and project, and checks what the buyer is told and
 * which card is stored. `atAmountStep` gives each test a sale at its amount step and the helpers
 * to go on: `checkOut` types amounts, `press` and `pay` use a test card, and `endsWith` waits for
 * the finished sale. Faults are set with `misbehave` or `refuse`; the function they return takes
 * the fault away, so a test decides when the connection is back.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { deviceKeys } from '#app';
import { DeviceStorage } from '#platform';
import { PaymentPlatform } from '#platform/payments';
import { UnseenPlatform } from '#platform/payments/testing';
import type { GiftCard, Shop } from '#records';
import { type TestCard, testCards } from '#records/payment';
import { deviceOn, projectWith, shop } from '#testing';
import { GiftcardSaleComponent } from './giftcard-sale.component';

/**
 * Starts at 'fourth' with both addresses filled in, so the mailed code is skipped. `settings`
 * override the shop's own.
 */
async function atAmountStep(settings: Shop = {}) {
  const shopdata = shop({ testfeature: { eGiftcard: true }, ...settings });
  const project = await projectWith({ 'list/cafe1': shopdata });
  const platform = new UnseenPlatform();
  const device = await deviceOn(project, { providers: [{ provide: PaymentPlatform, useValue: platform }] });
  const sale = device.make(GiftcardSaleComponent);
  const addresses = { emailAddress: 'buyer@example.com', recipientEmailAddress: 'anna@example.com' };
  Object.assign(sale.order, { shopkey: 'cafe1', shopdata, process: 'fourth', ...addresses });
  // A function, because the drop-in is mounted only after `checkOut`.
  const dropin = () => platform.mounted[0];
  const press = (card: TestCard) => {
    dropin().card.fillIn(testCards[card].number);
    dropin().pay();
  };
  return {
    project,
    device,
    sale,
    dropin,
    person: device.person,
    // Types the amounts one after the other and checks each, but goes on only once, so the last
    // one counts.
    checkOut(...typed: number[]) {
      sale.selectAmount('custom');
      for (const customAmount of typed) Object.assign(sale, { customAmount }).validCustomAmount();
      return sale.goToNextProcess();
    },
    press,
    // Waits until the request is answered. Tests that keep the connection broken use `press`, as
    // `isOnPaying` would stay true.
    async pay(card: TestCard) {
      press(card);
      await expect.poll(() => sale.payment.isOnPaying).toBe(false);
    },
    async endsWith(amount: string, recipientEmail = 'anna@example.com') {
      await expect.poll(() => sale.order.process).toBe('done');
      // The list must match in length too, so this also proves that no second card was issued.
      expect(await project.db.list<GiftCard>({ collection: 'giftcard' })).toMatchObject([{ data: { amount, recipientEmail } }]);
    },
  };
}

// The first case is an ordinary minimum. The others show that a negative, unreadable or zero
// minimum does not let through an amount of nothing, less than nothing or a fraction of a cent.
it.each([
  ['30', 20, 'The minimum purchase amount is $30.'],
  ['-5', 0, 'You entered an incorrect amount.'],
  ['abc', -1, 'You entered an incorrect amount.'],
  [0, 0.004, 'You entered an incorrect amount.'],
])('with the minimum %s refuses %s', async (minPurchaseAmount, typed, message) => {
  const { checkOut, sale, person } = await atAmountStep({ giftcard: { minPurchaseAmount } });
  await checkOut(typed);
  expect([sale.order.process, person.alerts]).toEqual(['fourth', [expect.stringContaining(message)]]);
});

it("charges and issues the amount typed last, after a refusal and the bank's check", async () => {
  const { checkOut, pay, dropin, person, endsWith } = await atAmountStep();
  await checkOut(50, 500);
  expect(dropin().amount).toBe('$500.00');
  await pay('refused');
  expect(person.alerts).toEqual([expect.stringContaining('[Not enough balance]')]);
  // Pays in the same drop-in that was refused, so this also shows that a refusal leaves it usable.
  // The bank's check is answered in a request of its own.
  await pay('challenged');
  dropin().answerChallenge('approved');
  await endsWith('500');
});

it('finds out by itself that a charge went through when its answer is lost', async () => {
  const { checkOut, pay, endsWith } = await atAmountStep();
  await checkOut(12.5);
  // The charge is made and only its answer is lost, so the first question already finds it and the
  // buyer sees no doubt.
  await pay('cut');
  await endsWith('12.5');
});

it('asks on until it knows that a charge went through, and lets nobody pay again meanwhile', async () => {
  const { project, sale, checkOut, press, person, endsWith } = await atAmountStep();
  await checkOut(50);
  // Unlike the 'cut' card, this cuts the answers to the questions as well, until `mend` is called.
  const mend = project.misbehave('function', 'adyCardCheckout', { outcome: 'cut' });
  press('authorised');
  await expect.poll(() => person.alerts).toEqual([expect.stringContaining('do not pay again')]);
  // The step must not fall back to 'pay' while the outcome is open.
  expect([sale.order.process, sale.payment.isUndecided]).toEqual(['isOnPaying', true]);
  mend();
  await endsWith('50');
});

it('tells a buyer whose request was lost that nothing was charged, and takes the next payment', async () => {
  const { project, checkOut, pay, press, person, endsWith } = await atAmountStep();
  await checkOut(50);
  // Here the request itself does not get through, so the question asked after `mend` finds no
  // payment.
  const mend = project.refuse('function', 'adyCardCheckout');
  press('authorised');
  await expect.poll(() => person.alerts).toEqual([expect.stringContaining('do not pay again')]);
  mend();
  await expect.poll(() => person.alerts.at(-1)).toContain('Your card was not charged');
  await pay('authorised');
  await endsWith('50');
});

it.each([
  { charged: true, told: 'Your gift card of $50.00 is paid' },
  { charged: false, told: 'Your card was not charged' },
])(
  'tells a buyer whose page was lost while paying what became of it, before he pays again: charged $charged',
  async ({ charged, told }) => {
    const { project, sale, device, checkOut, press, person } = await atAmountStep();
    await checkOut(50);
    const mend = charged
      ? project.misbehave('function', 'adyCardCheckout', { outcome: 'cut' })
      : project.refuse('function', 'adyCardCheckout');
    press('authorised');
    await expect.poll(() => person.alerts).toEqual([expect.stringContaining('do not pay again')]);
    // The first page ends before the connection is back, so it is the second component that has to
    // find out, from the note on the device.
    sale.ngOnDestroy();
    mend();
    const { shopkey, shopdata } = sale.order;
    device.make(GiftcardSaleComponent, { shopkey, shopdata }).ngOnInit();
    await expect.poll(() => person.alerts.at(-1)).toContain(told);
    // With the outcome told, the note is gone and a further visit does not repeat it.
    expect(await device.get(DeviceStorage).get(deviceKeys.giftcardInPayment)).toBeNull();
  },
);

it('tells a buyer who comes back that his card still waits for the bank', async () => {
  const { sale, device, checkOut, pay, person } = await atAmountStep();
  await checkOut(50);
  await pay('pending');
  const { shopkey, shopdata } = sale.order;
  device.make(GiftcardSaleComponent, { shopkey, shopdata }).ngOnInit();
  await expect.poll(() => person.alerts.at(-1)).toContain('$50.00 is mailed to its recipient as soon as the bank agrees');
});

it('does not doubt the address when the connection is lost after the payment, and the cloud sends the card', async () => {
  const { project, checkOut, pay, endsWith } = await atAmountStep();
  // No reply at all counts as a card still owed by the cloud, so the sale ends in 'done' and not
  // in 'reconfirm'.
  project.refuse('function', 'sendEGiftcard');
  await checkOut(50);
  await pay('authorised');
  await endsWith('50');
  // Moves the cloud's clock on by a minute, in which it sends the card without being asked by the
  // device.
  await project.cloud.runner.advance(project.id, 60_000);
  expect(project.cloud.outbox.mails.list(project.id).map(({ dest }) => dest)).toEqual(['anna@example.com', 'buyer@example.com']);
});

it('asks for the address again when the mail cannot be sent', async () => {
  const { project, sale, checkOut, pay, person, endsWith } = await atAmountStep();
  // The function answers this time, but not with 'authorized', which is what casts doubt on the
  // address.
  project.refuse('mail', 'anna@example.com');
  await checkOut(50);
  await pay('authorised');
  // The step changes only after the alert is closed.
  await person.tap('OK');
  expect(sale.order.process).toBe('reconfirm');
  sale.order.recipientEmailAddress = 'ben@example.com';
  void sale.issue.sendEGiftCard();
  await endsWith('50', 'ben@example.com');
});

it('lets a code run out by the clock, also when the timers have slept', async () => {
  const { sale } = await atAmountStep();
  // `setTimeout` stays real, so whatever waits on it still goes on.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  await sale.addressCheck.checkEmailAddress();
  // 180 less 61 leaves 119 seconds, shown as 01:59.
  vi.advanceTimersByTime(61_000);
  expect([sale.order.process, sale.addressCheck.timeRemaining]).toEqual(['second', '01:59']);
  // Moves the clock without running a timer, as on a sleeping phone. The single tick after it
  // finds 180 - 61 - 119 - 1 = -1 seconds left, and the code has run out.
  vi.setSystemTime(Date.now() + 119_000);
  vi.advanceTimersByTime(1000);
  expect(sale.order.process).toBe('');
});
