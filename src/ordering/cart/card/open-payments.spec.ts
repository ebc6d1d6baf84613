import { describe, expect, it, vi } from 'vitest';
import { deviceKeys } from '#app';
import { CloudFunctions, DeviceStorage } from '#platform';
import { deviceOn, type TestDevice, type TestProject } from '#testing';
import { charges } from '../../../../cloud/control/panels/charges';
import { Input } from '../../../../cloud/input';
import { atTable, placed } from '../cart/cart.fixture';
import { CartLines } from '../lines/cart-lines';
import { atCardArea, cardCafe, cardOrCounter, chargesOf, latte, NOTHING, outcomeOf, PAID_ONCE } from './card.fixture';
import type { OpenPayment } from './open-payment';
import { OpenPayments } from './open-payments';

const aWhile = { timeout: 20_000 };

/** Holds the device's next request back; the function that is given back lets it reach the cloud, though no answer returns. */
function holdRequest(device: TestDevice) {
  const functions = device.get(CloudFunctions);
  const post = vi.spyOn(functions, 'post').mockReturnValueOnce(new Promise(() => undefined));
  return async () => {
    await expect.poll(() => post.mock.calls.length).toBe(1);
    const [path, body] = post.mock.calls[0];
    return () => functions.post(path, body);
  };
}

async function reopened(project: TestProject, closed: TestDevice) {
  const device = await deviceOn(project, { stored: { openPayments: await closed.get(DeviceStorage).get(deviceKeys.openPayments) } });
  await device.get(OpenPayments).resume();
  await expect.poll(() => device.person.alerts).toHaveLength(1);
  return device;
}

describe('a payment whose answer is lost', () => {
  it.each([
    { when: 'once', card: 'cut' },
    { when: 'every time', card: 'authorised', always: true },
  ] as const)('shows its order when the line drops after the charge, $when', async ({ card, ...line }) => {
    const project = await cardCafe();
    if ('always' in line) project.misbehave('function', 'adyCheckout', { outcome: 'cut' });
    const { cart, person, pay } = await atCardArea(project);
    await pay(card);
    expect([await outcomeOf(project), cart.sending.orderDone, person.alerts]).toEqual([PAID_ONCE, true, []]);
  });

  it.each(['refuse', 'empty'] as const)('invites another try when the function did nothing: %s', async outcome => {
    const project = await cardCafe();
    const mend = project.misbehave('function', 'adyCheckout', { outcome });
    const { person, pay } = await atCardArea(project);
    await pay('authorised');
    expect(person.alerts).toEqual(['Failed Payment\nUnknown Error - Please try with other paymethod.']);

    mend();
    await pay('authorised');
    expect([await outcomeOf(project), person.alerts.length]).toEqual([PAID_ONCE, 1]);
  });

  it('lets no other order through while nothing can be learnt, and shows the paid one when the line is back', async () => {
    const project = await cardCafe(cardOrCounter);
    const { cart, person, pay } = await atCardArea(project, atTable);
    const mends = [project.misbehave('function', 'adyCheckout', { outcome: 'cut' }), project.refuse('read', 'order')];
    await pay('authorised');
    cart.card.paylaterSelected();
    await cart.sharing.confirm();
    expect([cart.sending.orderDone, person.alerts.at(-1)]).toEqual([false, expect.stringContaining('Please do not pay again')]);

    for (const mend of mends) mend();
    await expect.poll(() => cart.sending.orderDone, aWhile).toBe(true);
    expect([await outcomeOf(project), person.sees('alert')]).toEqual([PAID_ONCE, false]);
  });

  it('tells once more that nothing was charged when the line was gone again at the next try', async () => {
    const project = await cardCafe();
    const mend = project.refuse('function', 'adyCheckout');
    const { person, pay } = await atCardArea(project);
    await pay('authorised');
    const allowRead = project.refuse('read', 'order');
    await pay('authorised');
    expect(person.alerts.at(-1)).toContain('will tell you here what happened');

    await person.tap('Ok');
    [mend, allowRead].forEach(allow => allow());
    await expect.poll(() => person.alerts.at(-1), aWhile).toContain('did not go through');
    await pay('authorised');
    expect(await outcomeOf(project)).toEqual(PAID_ONCE);
  });

  it('leaves the counter open for the same lines, and says no more of the card', async () => {
    const project = await cardCafe(cardOrCounter);
    project.refuse('function', 'adyCheckout');
    const { cart, device, person, pay } = await atCardArea(project, atTable);
    await pay('authorised');
    cart.card.paylaterSelected();
    await cart.sharing.confirm();
    await placed(cart);

    await expect.poll(() => device.get(DeviceStorage).get(deviceKeys.openPayments), aWhile).toBeNull();
    expect([await outcomeOf(project), person.alerts.length]).toEqual([{ ...NOTHING, orders: [null] }, 1]);
  });

  it('keeps changed lines back while the first request may still arrive', async () => {
    const project = await cardCafe(cardOrCounter);
    project.refuse('function', 'adyCheckout');
    const { cart, pay } = await atCardArea(project, { ...atTable, lines: [latte(), latte('hot')] });
    await pay('authorised');
    cart.visit.removeitem(cart.visit.entry.item[1]);
    cart.card.paylaterSelected();
    await cart.sharing.confirm();
    expect(cart.sending.orderDone).toBe(false);
  });

  it('says "not charged" to a guest with changed lines only once these may be ordered', async () => {
    const project = await cardCafe(cardOrCounter);
    const mend = project.refuse('function', 'adyCheckout');
    const allowRead = project.refuse('read', 'order');
    const { cart, device, person, pay } = await atCardArea(project, { ...atTable, lines: [latte(), latte('hot')] });
    await pay('authorised');
    cart.visit.removeitem(cart.visit.entry.item[1]);
    cart.card.paylaterSelected();
    await cart.sharing.confirm();
    allowRead();
    const told = async () => ((await device.get(DeviceStorage).get(deviceKeys.openPayments)) as OpenPayment[] | null)?.[0].told;
    await expect.poll(told, aWhile).toBe('not charged');
    expect(person.alerts.at(-1)).toContain('Please do not pay again');

    mend();
    await expect.poll(() => person.alerts.at(-1), aWhile).toContain('did not go through');
    await cart.sharing.confirm();
    await placed(cart);
  });
});

describe('a tab that was closed while paying', () => {
  it('tells at its next start of the order that was placed', async () => {
    const project = await cardCafe();
    const { device, press } = await atCardArea(project);
    const held = holdRequest(device);
    press('authorised');
    await (
      await held()
    )();

    const again = await reopened(project, device);
    expect(again.person.alerts[0]).toMatch(/Your payment of \$23.10 to Test Cafe went through. Your order number is #\d{6}/);
    expect(await outcomeOf(project)).toEqual(PAID_ONCE);
    await expect.poll(() => again.get(DeviceStorage).keys()).toEqual(expect.arrayContaining(['tableorder', 'tempPMData']));
  });

  it('calls off a request that is still on its way, so that "not charged" stays true', async () => {
    const project = await cardCafe();
    const { device, press } = await atCardArea(project);
    const held = holdRequest(device);
    press('authorised');
    const arrive = await held();

    const again = await reopened(project, device);
    await arrive();
    expect([again.person.alerts[0], await outcomeOf(project)]).toEqual([expect.stringContaining('was not charged'), NOTHING]);
  });
});

describe('a pending payment', () => {
  const decide = (project: TestProject, word: string) =>
    charges.actions?.[word](project.cloud, project.id, new Input({ attempt: chargesOf(project)[0].attempt }));

  it('keeps the lines from being ordered again, and places them when the bank agrees', async () => {
    const project = await cardCafe(cardOrCounter);
    const { cart, gv, person, dropin, pay } = await atCardArea(project, atTable);
    await pay('pending');
    expect([person.alerts, dropin().message, gv.cart.length]).toEqual([['Pending\nPending'], 'Your payment is waiting for the bank.', 1]);
    cart.card.paylaterSelected();
    await cart.sharing.confirm();
    expect(await outcomeOf(project)).toEqual(NOTHING);

    decide(project, 'approve');
    await expect.poll(() => cart.sending.orderDone, aWhile).toBe(true);
    expect(await outcomeOf(project)).toEqual(PAID_ONCE);
  });

  it.each([
    { cart: 'a newer cart', lines: [latte('for later')] },
    { cart: 'what was added', lines: [latte(), latte('for later')] },
  ])('leaves $cart as it is when the bank agrees', async ({ lines }) => {
    const project = await cardCafe();
    const { device, gv, person, pay } = await atCardArea(project);
    await pay('pending');
    device.get(CartLines).replace(lines);
    await decide(project, 'approve');
    await expect.poll(() => person.alerts.at(-1), aWhile).toMatch(/went through.*What is in your cart now has not been ordered yet/s);
    expect(gv.cart).toMatchObject([{ item: [{ comment: 'for later' }] }]);
  });

  it('lets the customer pay again when the bank refuses', async () => {
    const project = await cardCafe();
    const { cart, person, pay } = await atCardArea(project);
    await pay('pending');
    decide(project, 'refuse');
    await expect.poll(() => person.alerts.at(-1), aWhile).toContain('did not go through');
    await pay('authorised');
    await placed(cart);
    expect(await outcomeOf(project)).toEqual(PAID_ONCE);
  });
});
