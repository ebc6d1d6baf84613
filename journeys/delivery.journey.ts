/*
 * Plays deliveries with several phones at once, a customer, one or two drivers and the shop's
 * board, and an application to become a driver. Places are kilometres along one meridian: the cafe
 * at 0, the customer at 2, and drivers who start at -1. cafeDelivers must prepare the shop before
 * pages open; then payForBowl makes the order, whose id also names its document under delivery.
 * From there each action on one screen is awaited on the others or in that document, since changes
 * reach them asynchronously.
 */
import type { Locator, Page } from 'playwright-core';
import { expect, it } from 'vitest';
import type { Coordinates } from '#records';
import { geohashOf } from '#records/geo';
import { menuItem } from '#testing/records';
import { GeoPoint } from '../cloud/functions/documents';
import { card, openBoard, staffAtCafe, storedOrder, tab } from './board-steps';
import { openWorld, type World } from './open-world';
import { button, cartWith, ordersAt, payByCard, sees, tap } from './steps';

/** So many km north of the cafe. */
const north = (km: number) => ({ latitude: -27.47 + km / 111.2, longitude: 153.02 });

/**
 * The same point twice, as a geohash and as a geopoint, which is how shops and drivers store their
 * position here. For north(2) the latitude is -27.47 + 2 / 111.2, about -27.452.
 */
const positionOf = (point: Coordinates) => ({ geohash: geohashOf(point), geopoint: new GeoPoint(point.latitude, point.longitude) });

/** Moves the phone, and lets the app look where it is. */
async function moveTo(phone: Page, km: number) {
  // The position is set inside the page, on the shell object of its window. The expression ends in
  // native, so that value and not the whole shell is handed back to the test.
  await phone.evaluate(position => Object.assign(Reflect.get(window, 'shell'), { position }).native, north(km));
  // Jumps the page's clock five seconds ahead, so that a timer due by then fires without a real
  // wait.
  await phone.clock.fastForward(5000);
}

/** The test cafe delivers a bowl for $28.90, and nothing is under way. */
function cafeDelivers(world: World) {
  const { documents } = world;
  staffAtCafe(world, { deliverable: true, position: positionOf(north(0)), printer_setting: [] });
  // With the delivery fee of 5, the 23.90 of the dish makes the $28.90 that the tests pay.
  const dish = { name: 'Bowl', category: 'Hot Drinks', category_slug: 'hotdrinks', price_pickup: 23.9, price_delivery: 23.9 };
  documents.set('list/cafe1/menu/bowl', menuItem(dish));
  // Leftover deliveries would be offered to the drivers as well, and the tests take the first
  // offer they see.
  for (const { id } of documents.list({ collection: 'delivery' })) documents.delete(`delivery/${id}`);
}

/** Opens the cafe for a customer who lives 2 km away. */
function openCafe(world: World) {
  const locsetting = { type: 'saved', range: 9, address: '7 Arthur Street', lat: north(2).latitude, lng: 153.02 };
  return world.open('/home/list/shop/cafe1/testcafe', { as: 'customer', stored: { locsetting } });
}

/**
 * Opens the app as a driver and goes on duty one kilometre south of the cafe. The phone gets its
 * position before the button is tapped, so the search starts from a known place. Answers the page
 * once it is searching.
 */
async function goOnDuty(world: World, as: string) {
  const driver = await world.open('/home', { as, shell: 'android', stored: { savedcont: 'driver' }, time: new Date() });
  await driver.getByRole('button', { name: 'Go for a drive' }).waitFor();
  await moveTo(driver, -1);
  await tap(driver, 'Go for a drive');
  await sees(driver.locator('app-driver'), 'Search for delivery request');
  return driver;
}

/** Answers the order's id. */
async function payForBowl(world: World, customer: Page) {
  await customer.locator('app-order-types').getByText('Delivery').click();
  // The bowl is added after Delivery is marked as chosen, or the cart could start out with another
  // type of order.
  await customer.locator('app-order-types .on', { hasText: 'Delivery' }).waitFor();
  const cart = await cartWith(customer, 'Bowl');
  await cart.getByLabel('Email').fill('casey@example.com');
  await cart.getByText('Choose a test card').click();
  await tap(customer, /Is approved/);
  await tap(customer, 'Pay $28.90');
  await sees(cart, '-$28.90');
  // Polled until exactly one paid order is stored, which makes reading the first one's id below
  // sound.
  await expect.poll(() => ordersAt(world, 'cafe1')).toMatchObject([{ data: { detail: { state: 9 }, orderinfo: { paid: 'app-paid' } } }]);
  return ordersAt(world, 'cafe1')[0].id;
}

it('a paid order finds a driver, reaches the door, and is rated and tipped', async () => {
  const world = await openWorld();
  const { documents } = world;
  cafeDelivers(world);
  // Clears the driver's earlier record, so that the count of 1 after this delivery comes from this
  // delivery.
  documents.update('user/driver', { deliverydata: null });
  const [customer, driver, staff] = await Promise.all([openCafe(world), goOnDuty(world, 'driver'), openBoard(world, { as: 'staff' })]);
  const screen = driver.locator('app-driver');
  // The customer pays once the driver's position is stored, so there is somebody on duty to offer
  // the job to.
  await expect.poll(() => documents.get('driver/driver')).toMatchObject({ ondrive: true, position: {}, lastupdate: expect.any(Date) });

  const id = await payForBowl(world, customer);
  const job = () => documents.get(`delivery/${id}`);
  // The job's status moves with the steps of this test: 9 when paid, 1 once accepted, 5 when the
  // driver has picked up and moved on to 0.3 km, and 6 at the customer's 2 km.
  expect(job()).toMatchObject({ status: 9, paid: 'app-paid', customer_position: {}, order: { deliveryfee: 5 } });
  await sees(card(staff, id), 'Please start cooking after the driver is assigned');

  await sees(screen, 'Test Cafe', 'To Restaurant 5 mins', 'To Customer 9 mins');
  await tap(driver, 'Accept it');
  await expect.poll(job).toMatchObject({ status: 1, delivery: { name: 'Dev Patel', distance: '3.4 km', earning: 7.68 } });
  await sees(card(staff, id), 'Delivery by Dev Patel');
  await sees(screen, 'Please ask the restaurant to confirm this order first.');
  // The event goes straight to the button, without the checks of a real click that it is in view
  // and uncovered.
  await card(staff, id).getByRole('button', { name: '15m' }).dispatchEvent('click');
  await sees(screen, 'Food preparing 14:', 'Estimated Delivery Time');
  await expect.poll(job).toHaveProperty('estimatetime');

  // The job must survive a reload of the driver's page; the next tap depends on it.
  await driver.reload();
  await tap(driver, 'Picked up');
  // The driver's pick-up completes the order in the shop, although nobody on the board has tapped
  // Prepared.
  await expect.poll(() => storedOrder(world, id).detail).toMatchObject({ state: 0, processdone: true });
  await moveTo(driver, 0.3);
  await expect.poll(job).toMatchObject({ status: 5 });
  await driver.getByRole('button', { name: 'Map view' }).last().click();
  await driver.locator('app-driver-map image', { hasText: 'Customer' }).waitFor();
  await tap(driver, 'Show the steps');
  await moveTo(driver, 2);
  await expect.poll(job).toMatchObject({ status: 6 });
  // Counted before Send Notification is tapped, so this one push comes from reaching the customer.
  // While there is none, match gives null, the length check fails and the poll goes on.
  await expect.poll(() => JSON.stringify(world.cloud.outbox.pushes.list('servora')).match(/Driver is arriving/g)).toHaveLength(1);
  await tap(driver, 'Send Notification');
  await driver.getByText('Notification has sent.').waitFor();
  await tap(driver, 'Completed');
  await sees(screen, '$7.68', 'Latest', '9 mins', '3.4 km');
  await expect.poll(() => documents.get('user/driver')).toMatchObject({ deliverydata: { deliverycount: 1 } });

  await customer.goto('/home');
  await customer.getByRole('button', { name: 'How was your order' }).click();
  await customer.getByRole('radio', { name: 'Very Good' }).click();
  // Ten percent of the 23.90 for the dish; the delivery fee does not count towards it.
  await tap(customer, '10% $2.39');
  await tap(customer, 'Next');
  // The shop's tip is settled by the previous step. This one is for the driver, with an amount
  // typed in, and is stored on the delivery instead of the order.
  await tap(customer, 'Tip $0');
  await customer.getByPlaceholder('Amount').fill('3');
  await tap(customer, 'Submit');
  await Promise.all(['Payment success.', 'Thank you for feedback!'].map(text => customer.getByText(text).waitFor()));
  expect(storedOrder(world, id).orderinfo.shoptip).toEqual({ amount: 2.39, type: 2, paid: true });
  expect(job()).toMatchObject({ drivertip: { amount: 3, type: 6, paid: true } });
  await expect.poll(() => documents.get('list/cafe1')).toMatchObject({ reviews: { ratingcount: 1, ratingavg: 4 } });

  // Leaving the driver's screen by Back also ends the duty, which the driver's document must show.
  await driver.goBack();
  await expect.poll(() => documents.get('driver/driver')).toMatchObject({ ondrive: false });
  await tap(driver, 'Delivery records');
  // Of the $3 tip the driver's record lists $2.63, apart from the earning of $7.68.
  await sees(driver.locator('app-deliveryrecords'), 'Completed', 'Tip : $2.63', 'Earning : $7.68', 'Rated 5');
});

it("a guest in a hurry orders a delivery at a shop's own address, key by key, with the phone's Back at every step", async () => {
  const world = await openWorld();
  cafeDelivers(world);
  // No driver's phone takes part in this test, so the document that going on duty would produce is
  // written directly, with a current time and a place 1 km from the cafe.
  world.documents.set('driver/driver', { ondrive: true, position: positionOf(north(1)), lastupdate: new Date() });
  // These settings must precede world.open: touch belongs to the browser context from its
  // creation, and tap() fails in a context without it.
  Object.assign(world.settings, { hasTouch: true, isMobile: true });
  const page = await world.open('/m/testcafe');
  const [detail, cart, picker] = ['app-detail', 'app-cart', 'app-location'].map(selector => page.locator(selector));
  const bowl = page.locator('button.sv-item', { hasText: 'Bowl' });
  const touch = (within: Page | Locator, name: string | RegExp) => button(within, name).tap();
  const type = async (field: Locator, text: string) => {
    // A tap on the next field within the same millisecond as the last key leaves it without a caret.
    await field.click();
    // Keys go to whatever has the focus, which is why the field is clicked first.
    await page.keyboard.type(text, { delay: 20 });
  };
  // Waits for the dialog before going back, because a Back that came too early would leave the
  // shop page itself. The dialog must close and the page beneath it remain.
  const goBackFrom = async (dialog: Locator) => {
    await dialog.waitFor();
    await page.goBack();
    await dialog.waitFor({ state: 'detached' });
  };

  await page.locator('app-order-types').getByText('Delivery').tap();
  await page.locator('app-order-types .on', { hasText: 'Delivery' }).waitFor();
  await bowl.tap();
  await goBackFrom(detail);
  await bowl.tap();
  await touch(detail, /Add to Cart/);
  await detail.waitFor({ state: 'detached' });
  await touch(page, 'Cart, 1');
  const typed = { Name: 'Robin', 'Contact Number': '0400000099', Email: 'robin@example.com' };
  for (const [label, text] of Object.entries(typed)) await type(cart.getByLabel(label), text);
  await touch(cart, 'Add more');
  await cart.waitFor({ state: 'detached' });
  await touch(page, 'Cart, 1');
  await goBackFrom(cart);
  await touch(page, 'Cart, 1');
  // The details typed before must still be there after the cart was closed in two ways, by Add
  // more and by Back.
  for (const [label, text] of Object.entries(typed)) await expect.poll(() => cart.getByLabel(label).inputValue()).toBe(text);

  await touch(cart, 'Go');
  await goBackFrom(picker);
  await touch(page, 'Current location');
  await type(picker.getByRole('textbox', { name: 'Enter address' }), '120 edward');
  await touch(picker, 'Done');
  await picker.waitFor({ state: 'detached' });
  // The address was chosen outside the cart, so the cart is opened again from the list, and must
  // still hold the bowl.
  await touch(page.locator('app-list'), /^Cart/);
  await sees(cart, 'Delivery', '120 edward', 'Bowl x1');
  await payByCard(page, '$28.90');
  await sees(cart, '-$28.90');
  expect(ordersAt(world, 'cafe1')).toMatchObject([
    { data: { orderinfo: { name: 'Robin', contact: '0400000099', charged: { amount: 28.9 } } } },
  ]);
  expect(world.cloud.outbox.mails.list('servora')).toMatchObject([{ dest: 'robin@example.com' }]);
});

it('a driver gives up, and the next one hears on his way that the shop has cancelled, which must ask him for the food', async () => {
  const world = await openWorld();
  const { documents } = world;
  cafeDelivers(world);
  // Both roles are set before the pages open: a second user who may drive, and an owner who may
  // cancel and refund.
  documents.update('user/barista', { driver: true });
  documents.update('user/manager', { shopkey: 'cafe1', shopname: 'Test Cafe', shopowner: 'manager' });
  const [customer, first, second, board] = await Promise.all([
    openCafe(world),
    goOnDuty(world, 'driver'),
    goOnDuty(world, 'barista'),
    openBoard(world, { as: 'manager' }),
  ]);
  const id = await payForBowl(world, customer);
  await customer.goto('/home');
  const order = customer.locator('app-order-card').first();

  await tap(first, 'Accept it');
  await sees(order, 'Delivery by Dev Patel');
  await tap(first, 'Give up');
  await tap(first, 'Give up this delivery');
  await sees(order, 'Waiting for assigning a driver');
  // Giving up also takes the first driver off duty, and the order waits for another one, whose
  // page has been searching all along.
  await expect.poll(() => documents.get('driver/driver')).toMatchObject({ ondrive: false });

  await tap(second, 'Accept it');
  await card(board, id).getByRole('button', { name: '15m' }).dispatchEvent('click');
  await tab(board, 'Preparing 1').click();
  await tap(card(board, id), 'Prepared');
  // The food is with the second driver before the shop cancels. That order matters, since the
  // messages at the end are about food that has already left.
  await tap(second, 'Picked up');
  await tab(board, 'Done').click();
  await tap(card(board, id), 'Cancel & Refund');
  await tap(board, 'Yes, cancel ALL and refund.');
  await tap(board, 'Yes');
  // All three screens have to learn of it: the driver's, the board, which names the driver who
  // holds the food, and the customer's card.
  await Promise.all([
    second.getByRole('heading', { name: 'This order has been cancelled' }).waitFor(),
    board.getByText(/The driver \(Bo Whitfield, .*\) has picked up #\d+, which is cancelled/).waitFor(),
    sees(order, 'Cancelled'),
  ]);
});

it('somebody applies to drive, with an ABN as it is usually written, and an administrator reads it', async () => {
  const world = await openWorld();
  const page = await world.open('/signdriver', { as: 'customer' });
  const next = () => tap(page, 'Next');
  // Hands the file to the input directly, with a path relative to the working directory, and waits
  // for the preview. Without that wait, Next could be tapped before the photo is in.
  const photograph = async () => {
    await page.locator('app-signdriver [type=file]').setInputFiles('src/assets/favicon/apple-touch-icon.png');
    await page.locator('.photo img').waitFor();
  };
  await page.getByLabel('City').fill('Brisbane');
  await page.getByLabel('Vehicle type').click();
  await tap(page, 'Car');
  await next();
  await photograph();
  await next();
  await page.getByText('Permanent resident').click();
  await next();
  await photograph();
  await next();
  // Typed key by key with its spaces, as a person would; the application below must hold the
  // eleven digits alone.
  await page.getByLabel('ABN(').pressSequentially('51 824 753 556');
  await tap(page, 'Complete');
  await page.getByText('We will check your application.').waitFor();
  expect(world.documents.get('userdetail/customer')).toMatchObject({ state: 'pending', city: 'Brisbane', abn: '51824753556' });

  const admin = await world.open('/applicant', { as: 'developer', screen: 'tablet' });
  const licence = admin.locator('article', { hasText: 'Casey Nguyen' }).getByAltText('licence');
  // An image element exists even when its file fails to load, but its natural width is then 0. A
  // width above 0 shows that the administrator really gets the picture.
  await expect.poll(() => licence.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0);
});
