/*
 * Drives a cart's card area from the press of the pay button to the order, against a simulated
 * project whose charges, orders and invoices can be read back. The first group covers payments
 * that succeed, fail, are challenged or go stale; the others cover loading the payment methods and
 * who is offered a stored card. Most cases build their own café, pay through the drop-in and
 * compare the whole outcome, so an extra charge or order shows up as well as a missing one.
 */
import { describe, expect, it, vi } from 'vitest';
import { deviceKeys } from '#app';
import { CloudFunctions, DeviceStorage } from '#platform';
import { GUEST_CARD_MS, testCards } from '#records/payment';
import { TOO_MANY_TRIES } from '#ui';
import { atTable, ordersOf, placed } from '../cart/cart.fixture';
import type { Customer } from '../cart/customer';
import { atCardArea, cardCafe, cardOrCounter, chargesOf, latte, NOTHING, outcomeOf, PAID_ONCE } from './card.fixture';

describe('paying by card', () => {
  it('charges what the cart shows, once on a double tap, and shows the order', async () => {
    const project = await cardCafe({ addorder_option: { useshortno: true } });
    const { cart, gv, device, dropin, press, done } = await atCardArea(project);
    // The spy starts once the card area is up, so the calls it records are those of paying, not of
    // loading the methods.
    const post = vi.spyOn(device.get(CloudFunctions), 'post');
    const pressed = dropin();
    press('authorised');
    // Setting the drop-in back to ready lets its button be used again while the first payment is
    // still under way, which makes the next line a real second tap.
    pressed.setStatus('ready');
    pressed.pay();
    await done();

    expect(pressed.amount).toBe('$23.10');
    // The list of calls is matched as a whole, so a second checkout request would fail here. The
    // amount travels in cents: $23.10 is sent as 2310.
    expect(post.mock.calls).toMatchObject([['/adyCheckout', { statedata: { amount: 2310, shopperName: 'Casey' }, savedCardRef: null }]]);
    expect(await outcomeOf(project)).toEqual(PAID_ONCE);
    expect([gv.cartcount, cart.sending.placement?.shortno, pressed.mounted]).toEqual([0, 1, false]);
    // The record of the open payment has to go once the outcome is known. It is polled for, as its
    // removal may end after the payment does.
    await expect.poll(() => device.get(DeviceStorage).get(deviceKeys.openPayments)).toBeNull();
  });

  it.each([
    { card: 'refused', told: 'Refused\n[Not enough balance]Your payment has refused. Please use different paymethod.', logged: 0 },
    { card: 'failing', told: 'Error\nPayment failed. It may insufficient funds or an error during this transaction.', logged: 1 },
  ] as const)('keeps the lines after a $card card, and takes another', async ({ card, told, logged }) => {
    const project = await cardCafe();
    const { gv, person, pay } = await atCardArea(project);
    await pay(card);
    expect([person.alerts, gv.cart.length]).toEqual([[told], 1]);
    expect(await outcomeOf(project)).toEqual(NOTHING);

    await pay('authorised');
    expect(await outcomeOf(project)).toEqual(PAID_ONCE);
    // A refusal is an ordinary answer and leaves no entry in the error log, while a failure leaves
    // one.
    await expect.poll(() => ordersOf(project, 'opError')).toHaveLength(logged);
  });

  it("charges nothing once too many of others' cards were refused on the guest's network, and tells him what gets him through", async () => {
    const project = await cardCafe();
    const { device, person, pay } = await atCardArea(project);
    const functions = device.get(CloudFunctions);
    const post = vi.spyOn(functions, 'post');
    await pay('refused');
    const [path, body] = post.mock.calls[0];
    // The guest's own request is sent again 89 times with a new id and attempt each, so they count
    // as separate payments. With his own, 90 refusals stand before he tries a good card.
    const others = Array.from({ length: 89 }, (_, at) => functions.post(path, { ...body, id: `other${at}`, attempt: `other${at}` }));
    await Promise.all(others);
    await pay('authorised');
    expect([person.alerts.at(-1), await outcomeOf(project)]).toEqual([TOO_MANY_TRIES, NOTHING]);
  });

  it.each([
    { answer: 'approved', outcome: PAID_ONCE, told: [] },
    { answer: 'failed', outcome: NOTHING, told: [expect.stringContaining('[3D Not Authenticated]')] },
    { answer: 'cancelled', outcome: NOTHING, told: ['Payment cancelled by user.'] },
  ] as const)('goes on after the bank’s check was $answer', async ({ answer, outcome, told }) => {
    const project = await cardCafe();
    const { cart, person, dropin, pay, done } = await atCardArea(project);
    await pay('challenged');
    // Until the bank's check is answered there is neither a charge nor an order.
    expect(await outcomeOf(project)).toEqual(NOTHING);
    dropin().answerChallenge(answer);
    await done();

    expect(await outcomeOf(project)).toEqual(outcome);
    expect([person.alerts, cart.sending.orderDone]).toEqual([told, answer === 'approved']);
    await expect.poll(() => ordersOf(project, 'notice')).toHaveLength(1);
    // The attempt identifies a payment to the card function, so it must not appear in the notices.
    expect(JSON.stringify(await ordersOf(project, 'notice'))).not.toContain(chargesOf(project)[0].attempt);
  });

  it('calls the bank’s check off when the customer pays at the counter instead', async () => {
    const project = await cardCafe(cardOrCounter);
    const { cart, person, pay } = await atCardArea(project, atTable);
    await pay('challenged');
    cart.card.paylaterSelected();
    await cart.sharing.confirm();
    await placed(cart);

    // There is one order and no charge: the unfinished card payment must not survive beside the
    // one at the counter.
    expect(await outcomeOf(project)).toEqual({ ...NOTHING, orders: [null] });
    expect([chargesOf(project)[0].status, person.alerts]).toEqual(['cancelled', []]);
  });

  it('takes the old drop-in away at once when a line goes, and never charges its amount', async () => {
    const project = await cardCafe();
    const { cart, platform, dropin, pay } = await atCardArea(project, { lines: [latte(), latte('hot')] });
    // The drop-in on screen was built for two lines. Paying straight after the removal must charge
    // nothing, and the drop-in that follows shows the amount for one.
    cart.visit.removeitem(cart.visit.entry.item[1]);
    await pay('authorised');
    expect([await outcomeOf(project), dropin().amount]).toEqual([NOTHING, '$23.10']);

    // The promise is deliberately not awaited yet: the old drop-in must be gone as soon as loading
    // begins, not when it ends.
    const loading = cart.card.checkWebPaymethod(cart.paying.calcTotal());
    expect(platform.mounted).toEqual([]);
    await loading;
    await pay('authorised');
    expect(await outcomeOf(project)).toEqual(PAID_ONCE);
  });

  it('charges nothing when the price has changed, and shows the new one', async () => {
    const project = await cardCafe();
    const { person, pay } = await atCardArea(project);
    // The price changes in the database only, after the cart has worked out $23.10. The new total
    // of $46.20 is twice that, and the customer must see it before paying.
    await project.db.update('list/cafe1/menu/latte', { price_pickup: 40 });
    await pay('authorised');
    expect([await outcomeOf(project), person.alerts]).toEqual([NOTHING, [expect.stringContaining('$46.20')]]);
  });

  it('asks for what is missing until it is there', async () => {
    const project = await cardCafe();
    const { cart, person, press, done } = await atCardArea(project);
    Object.assign(cart.customer, { name: '', contact: '', email: '' });
    press('authorised');
    await person.tap('Cancel');
    await done();
    // Cancelling the form ends the payment with the same message as cancelling the bank's check,
    // and marks the missing details in the cart.
    expect([person.alerts.at(-1), cart.customer.warningCustomerDetail]).toEqual(['Payment cancelled by user.', true]);

    press('authorised');
    await person.fill({ name: 'Casey', contact: '0400000000' });
    await person.tap('Done');
    expect([cart.customer.name, cart.customer.contact]).toEqual(['', '0400000000']);
    // An address without a domain does not pass, so a further prompt asks for the receipt address
    // alone. The payment goes on only after that is answered.
    await person.fill({ name: 'Casey', email: 'casey' });
    await person.tap('Done');
    expect(person.alerts.at(-1)).toContain('Receipt Send To');
    await person.fill('casey@example.com');
    await person.tap('Done');
    await done();
    expect(await outcomeOf(project)).toEqual(PAID_ONCE);
  });

  it('offers no Apple Pay on plain HTTP, and sends the invoice to a wallet’s address', async () => {
    const project = await cardCafe();
    const { cart, dropin, done } = await atCardArea(project);
    expect(dropin().methods.map(({ type }) => type)).toEqual(['scheme', 'googlepay']);
    // With no address in the cart, the one on the invoice can only have come from the wallet.
    cart.customer.email = undefined;
    dropin().active = dropin().methods[1];
    dropin().pay();
    await done();
    expect(await outcomeOf(project)).toEqual({ ...PAID_ONCE, invoices: ['wallet@example.com'] });
  });
});

describe('the payment methods', () => {
  it('are tried three more times in the life of a cart; then the counter is still open', async () => {
    const project = await cardCafe(cardOrCounter);
    // The function refuses the given number of calls and then answers again.
    const down = (times: number) => project.misbehave('function', 'adyGetPayMethods', { outcome: 'refuse', times });
    // The first call and one retry are refused, and the second retry succeeds, so one drop-in is
    // mounted. That uses two of the three retries.
    down(2);
    const { cart, person, platform } = await atCardArea(project, atTable);
    expect(platform.mounted).toHaveLength(1);

    // The retries are not renewed for a later load. Its first call is refused, the one retry left
    // is refused too, and loading gives up.
    down(2);
    await cart.card.checkWebPaymethod(cart.paying.calcTotal());
    expect(person.alerts).toEqual(['Failed to load avaiable payment method. Please close and re-open Cart.']);
    // The loading flag must be cleared after giving up as well, or the spinner would stay.
    expect([platform.mounted, cart.paying.paymethodLoading]).toEqual([[], false]);
    cart.card.paylaterSelected();
    await cart.sharing.confirm();
    await placed(cart);
  });
});

describe('a stored card', () => {
  it('is kept with the account, pays the next order, and can be removed', async () => {
    const project = await cardCafe();
    await (await atCardArea(project, { uid: 'casey' })).pay('authorised');
    await expect.poll(() => project.db.get('savePaymethod/casey')).toMatchObject({ shopperRef: expect.any(String) });

    const second = await atCardArea(project, { uid: 'casey' });
    expect(second.dropin().active).toMatchObject({ lastFour: '1111' });
    second.dropin().pay();
    await second.done();
    expect((await outcomeOf(project)).charged).toEqual([2310, 2310]);

    // Writes still on their way from the second device must have landed before a third cart reads
    // the account.
    await second.device.db.delivered();
    const { dropin, person } = await atCardArea(project, { uid: 'casey' });
    dropin().remove(dropin().methods[0]);
    await expect.poll(() => person.toasts).toEqual(['Card removed!']);
    await expect.poll(() => project.db.get('savePaymethod/casey')).toBeUndefined();
    // Removing the card clears the server's record of the shopper as well as the account's
    // reference to it.
    expect(await ordersOf(project, 'server/payments/shoppers')).toEqual([]);
  });

  it.each([
    { who: 'the shop’s staff', uid: 'sam' },
    { who: 'the owner of another shop, whose till it is', uid: 'casey', stored: { isShared: true } },
  ])('is neither kept nor offered on a device that is signed in as $who', async ({ uid, stored }) => {
    const project = await cardCafe();
    await (await atCardArea(project, { uid, stored })).pay('authorised');
    expect([(await outcomeOf(project)).charged, await project.db.get(`savePaymethod/${uid}`)]).toEqual([[2310], undefined]);
    // A reference is planted under this account, so that the null below shows it being passed over
    // rather than merely absent.
    await project.db.set(`savePaymethod/${uid}`, { shopperRef: 'that of somebody else' });
    expect((await atCardArea(project, { uid, stored })).cart.card.savedCardRef).toBeNull();
  });

  it('stays on a guest’s device for two hours', async () => {
    const project = await cardCafe();
    const first = await atCardArea(project);
    await first.pay('authorised');
    const tempPMData = await first.device.get(DeviceStorage).get(deviceKeys.tempPMData);
    expect(tempPMData).toMatchObject({ email: 'casey@example.com' });

    const soon = await atCardArea(project, { stored: { tempPMData } });
    // A card exactly as old as the limit already counts as expired. It is then not only withheld
    // but deleted from the device, as the last check shows.
    const late = await atCardArea(project, { stored: { tempPMData: { ...tempPMData, createdDate: Date.now() - GUEST_CARD_MS } } });
    expect([soon.dropin().active?.lastFour, late.dropin().active?.lastFour]).toEqual(['1111', undefined]);
    expect(await late.device.get(DeviceStorage).get(deviceKeys.tempPMData)).toBeNull();
  });

  it('is not offered to the next guest of the device, but to its own again', async () => {
    const project = await cardCafe();
    const first = await atCardArea(project);
    await first.pay('authorised');
    const tempPMData = await first.device.get(DeviceStorage).get(deviceKeys.tempPMData);

    const { cart, dropin } = await atCardArea(project, { stored: { tempPMData } });
    // Types the given details, loads the methods again and returns the offered card's last four
    // digits with the email. The email is emptied on each call, but a name or contact that is not
    // given stays from the call before.
    const offeredTo = async (typed: Partial<Customer>) => {
      Object.assign(cart.customer, { email: '', ...typed });
      await cart.card.checkWebPaymethod(cart.paying.calcTotal());
      return [dropin().active?.lastFour, cart.customer.email];
    };
    // The right name with another number is not enough.
    expect(await offeredTo({ name: 'Casey', contact: '0411111111' })).toEqual([undefined, '']);
    // Case, outer blanks and the way the number is written do not matter: +61 400 000 000 is the
    // same as 0400000000. The email kept with the card is filled in.
    expect(await offeredTo({ name: 'casey ', contact: '+61 400 000 000' })).toEqual(['1111', 'casey@example.com']);
    expect(await offeredTo({ name: '', contact: '' })).toEqual([undefined, '']);
    // The email alone is enough, in whatever case. It stays as the customer typed it.
    expect(await offeredTo({ email: 'Casey@example.com' })).toEqual(['1111', 'Casey@example.com']);
    expect(cart.card.isOutdated).toBe(false);
    // No load follows this change, so the drop-in still offers the card of the previous email, and
    // that is what makes it outdated.
    Object.assign(cart.customer, { email: 'drew@example.com' });
    expect(cart.card.isOutdated).toBe(true);

    // Who has typed another card by then pays with that one.
    await offeredTo({});
    dropin().card.fillIn(testCards.authorised.number);
    // This email would normally bring the stored card back. Rebuilding the drop-in now would wipe
    // the number just typed, so it does not count as outdated.
    Object.assign(cart.customer, { email: 'casey@example.com' });
    expect(cart.card.isOutdated).toBe(false);
  });
});
