/*
 * Drives the cart through card payments that are refused, questioned, interrupted or left
 * unanswered, and then compares what the shop has with what the customer was charged. Each test
 * opens a world of its own, acts through the page, and reads orders, charges and invoices back
 * from the cloud's records. The later tests share a start in which an order request is kept from
 * the cloud. They then deliver that same request at a chosen moment, to show that no latte is
 * ordered or charged twice.
 */
import type { Page, Request, Route } from 'playwright-core';
import { expect, it } from 'vitest';
import type { Order } from '#records';
import { latestCharges } from '../cloud/control/panels/charges';
import { openWorld, PROJECT, type World } from './open-world';
import { button, cartWith, ordersAt, sees, tap } from './steps';

/**
 * The amount is part of the button's name, so a wrong total on the page fails here, before
 * anything is paid. The double click imitates an impatient customer, and the charges checked
 * afterwards show that it counts once.
 */
async function payWith(page: Page, testCard: string, amount = '$4.50') {
  await page.getByText('Choose a test card').click();
  await page.getByRole('button', { name: testCard }).click();
  await page.getByRole('button', { name: `Pay ${amount}` }).dblclick();
}

/**
 * Takes the paid mark of each order at the cafe, the cents of each authorised charge among the
 * latest ten, and the number of invoices sent. A refused try adds nothing to the charges. One
 * clean payment of $4.50 reads as one 'app-paid', [450] and 1.
 */
const outcomeOf = ({ documents, cloud }: World) => ({
  orders: documents.list<Order>({ collection: 'order', where: [['detail.shopkey', '==', 'cafe1']] }).map(({ data }) => data.orderinfo.paid),
  charged: latestCharges(documents, 10).flatMap(({ status, purchase }) => (status === 'authorised' ? [purchase?.cents] : [])),
  invoices: cloud.outbox.mails.list(PROJECT).length,
});

it('a customer is refused, passes the bank’s check with another card, and finds that card stored', async () => {
  const world = await openWorld();
  // With these two settings the latte costs $5.20 on the pay button, against $4.50 in the tests
  // that leave them alone.
  world.documents.update('list/cafe1', { surcharge: 10, customer_options: { addProcessingFee: true } });
  const page = await world.open('/q/tw', { as: 'customer' });
  const cart = await cartWith(page, 'Latte');
  await cart.getByLabel('Email').fill('casey@example.com');

  await payWith(page, 'Is refused', '$5.20');
  await page.getByText('[Not enough balance]Your payment has refused.').waitFor();
  await page.getByRole('button', { name: 'Ok' }).click();
  await payWith(page, 'Asks for the bank', '$5.20');
  await cart.getByRole('button', { name: 'Confirm payment' }).dblclick();
  await cart.getByText('Your order has been placed').waitFor();
  expect(outcomeOf(world)).toEqual({ orders: ['app-paid'], charged: [520], invoices: 1 });

  // The card may be stored after the order is shown as placed, so the page is reloaded only once
  // the record exists.
  await expect.poll(() => world.documents.get('savePaymethod/customer')).toBeDefined();
  await page.goto('/q/tw');
  await cartWith(page, 'Latte');
  // The cart is a locator, which looks for its element on each use, so the one made before the
  // reload finds the new cart too.
  await cart.getByText('•••• 3220').waitFor();
  await cart.getByRole('button', { name: 'Remove this card' }).click();
  await page.getByText('Card removed!').waitFor();
});

it('a customer whose address looks mistyped is shown the question, and pays after answering it', async () => {
  const world = await openWorld();
  const page = await world.open('/q/tw', { as: 'customer', screen: { width: 360, height: 640 } });
  const cart = await cartWith(page, 'Latte');
  await cart.getByLabel('Email').fill('ann.connor@example.com');
  await page.getByText('Choose a test card').click();
  await page.getByRole('button', { name: 'Is approved' }).click();
  const pay = button(page, 'Pay $4.50');
  // Puts the button at the lower edge of the small screen, so a question that opens further down
  // would be out of sight unless the page scrolls to it.
  await pay.evaluate(element => element.scrollIntoView({ block: 'end' }));
  await pay.click();

  await cart.getByText('Please confirm your email address').waitFor();
  const yes = button(cart, 'Yes');
  // The lower edge of the button has to lie within the 640 pixels of the screen's height. While it
  // isn't displayed its box is null, which fails the comparison, and the poll tries again.
  await expect.poll(() => yes.boundingBox().then(box => box && box.y + box.height)).toBeLessThan(640);
  await yes.click();
  await pay.click();
  await cart.getByText('Your order has been placed').waitFor();
});

it('a guest who closes the tab while paying learns of the order at the next visit', async () => {
  const world = await openWorld({ expectedErrors: /adyCheckout/ });
  const page = await world.open('/q/tw');
  const cart = await cartWith(page, 'Latte');
  await cart.getByLabel('Name').fill('Robin');
  await cart.getByLabel('Contact Number').fill('0400000099');
  await cart.getByLabel('Email').fill('robin@example.com');

  // The request reaches the cloud, and its answer never reaches the page.
  await page.route('**/adyCheckout', route => void route.fetch().catch(() => undefined));
  await payWith(page, 'Is approved');
  // The tab may close only after the charge exists, or the test could end up with a payment that
  // was not made.
  await expect.poll(() => outcomeOf(world).charged).toEqual([450]);
  // The new tab belongs to the same browser context and so shares its storage, which is how a
  // guest without an account can be recognised.
  const again = await page.context().newPage();
  await page.close();

  await again.goto('/home');
  await again.getByText('Your payment of $4.50 to Test Cafe went through.').waitFor();
  expect(outcomeOf(world)).toEqual({ orders: ['app-paid'], charged: [450], invoices: 1 });
});

/** Steps in once. The route stays, since a request that the page makes while the driver takes a route away can get stuck for good. */
function onNext(page: Page, url: string, step: (route: Route) => unknown) {
  // Cleared before the step runs, so a second request that comes while a slow step is still
  // waiting passes straight through.
  let isNext = true;
  return page.route(url, route => {
    if (!isNext) return route.fallback();
    isNext = false;
    return step(route);
  });
}

/** A guest orders a latte to be paid at the counter, gets no answer, closes the failure view, and opens the cart with a second latte. */
async function afterUnansweredTry(world: World) {
  world.documents.update('list/cafe1', { 'POS_options.tableOrderPayMode': 2 });
  const page = await world.open('/q/t12');
  const cart = await cartWith(page, 'Latte');
  await cart.getByRole('radio', { name: 'Pay Cash at the Counter' }).click();
  const heldUp = new Promise<Request>(resolve => {
    // The page gets 'null' for an answer and the cloud gets nothing. The promise keeps the
    // request, so that it can be sent later.
    void onNext(page, '**/newOrderSupport', route => (resolve(route.request()), route.fulfill({ body: 'null' })));
  });
  await tap(cart, /Place order/);
  await sees(cart, 'Sorry, Network');
  await tap(cart, /Close|Go to main/);
  await cart.waitFor({ state: 'detached' });
  await page.locator('button.sv-item', { hasText: 'Latte' }).first().click();
  await tap(page, /Add to Cart/);
  await tap(page, /Cart, 2/);
  await sees(cart, 'Latte x2');

  const request = await heldUp;
  // Sends the kept request from the test itself, with its own headers and body, so it doesn't pass
  // through the page's routes. Each call sends it once more.
  const deliver = () => fetch(request.url(), { method: 'POST', headers: request.headers(), body: request.postData() });
  // Gives the quantity on the first line of each order: [1, 1] is two orders of one latte, [2] is
  // one order of two.
  return { page, cart, deliver, lattes: () => ordersAt(world, 'cafe1').map(({ data }) => data.detail.item[0].quantity) };
}

it('an unanswered order makes no second one when it arrives after a changed cart was paid by card', async () => {
  const world = await openWorld();
  const { page, cart, deliver, lattes } = await afterUnansweredTry(world);
  await cart.getByLabel('Email').fill('casey@example.com');
  await payWith(page, 'Is approved', '$10.50');
  await cart.getByText('Order has done').waitFor();
  // The late request is answered as a success, yet the check below still finds one order, of two
  // lattes.
  expect((await deliver()).ok).toBe(true);
  expect([outcomeOf(world), lattes()]).toEqual([{ orders: ['app-paid'], charged: [1050], invoices: 1 }, [2]]);
});

it('an unanswered order that arrives just before the card is told, and only what was added is charged', async () => {
  const world = await openWorld();
  const { page, cart, deliver, lattes } = await afterUnansweredTry(world);
  await cart.getByLabel('Email').fill('casey@example.com');
  // The checkout goes on only after the kept order has been delivered, so the cloud already knows
  // of the first latte when it hears of the card.
  await onNext(page, '**/adyCheckout', route => deliver().then(() => route.continue()));
  await payWith(page, 'Is approved', '$10.50');
  await page.getByRole('alertdialog', { name: /has reached the shop.*not been ordered yet/ }).waitFor();
  await page.getByText('Processing..').waitFor({ state: 'detached' });
  // The list is taken once, without waiting, which is why the processing notice has to be gone
  // first. Closing the last alert first takes the topmost one, and leaves the positions of the
  // others unchanged.
  for (const alert of (await page.locator('ion-alert').all()).toReversed()) await tap(alert, /ok/i);

  await sees(cart, 'Latte x1');
  await payWith(page, 'Is approved', '$5.25');
  await cart.getByText('Order has done').waitFor();
  // Two lattes would have been $10.50. One has arrived to be paid at the counter, so the card is
  // charged 525 cents for the other.
  expect([outcomeOf(world).charged, lattes()]).toEqual([[525], [1, 1]]);
});

it.each([
  { when: 'before', orders: [1, 1] },
  { when: 'after', orders: [2] },
])('an unanswered order that arrives just $when the next try at the counter leaves each latte ordered once', async ({ when, orders }) => {
  const { page, cart, deliver, lattes } = await afterUnansweredTry(await openWorld());
  await cart.getByRole('radio', { name: 'Pay Cash at the Counter' }).click();
  if (when === 'before') {
    await onNext(page, '**/newOrderSupport', route => deliver().then(() => route.continue()));
    await tap(cart, /Place order/);
    // This try ends in the notice, and the tap on "Place order" below then orders the one latte
    // that is left.
    await tap(page.getByRole('alertdialog', { name: /has reached the shop/ }), 'OK');
  }
  await tap(cart, /Place order/);
  await cart.getByText('Order has done').waitFor();
  // With 'before' this is the second delivery of the same request, and with 'after' the first.
  // Neither may add an order.
  await deliver();
  expect(lattes()).toEqual(orders);
});
