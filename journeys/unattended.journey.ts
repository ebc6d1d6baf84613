/*
 * Lets tills confirm and print orders with nobody at them, and disturbs them while they do. Orders
 * are put straight into the world's documents or come from a guest's phone, and the outcome is
 * read from the stored order and from what the paper printer was sent. Dockets are compared as
 * whole lists, so one printed twice fails a test just as a missing one does. Each test opens its
 * own world, and tills that share a browser context also share their storage.
 */
import { expect, it } from 'vitest';
import type { DeviceRegistration, Order, Shop } from '#records';
import { textOf } from '../cloud/printers/read-job';
import { travel } from './addresses/travel';
import { card, openBoard } from './board-steps';
import { openWorld, PROJECT } from './open-world';
import { cartWith, ordersAt, sees, tap, tapTopmost } from './steps';
import { docketsOf, placeOrder } from './night';

const business = { savedcont: 'business' };

it('an administrator sets a till to "Done"; it rings, prints and confirms, also after it has lost its storage', async () => {
  const world = await openWorld();
  const { documents } = world;
  // The administrator is made a manager of the same shop, so that the office can find the till in
  // its device list.
  documents.update('user/admin', { shopkey: 'wattle', shopname: 'Wattle & Rye', shopowner: 'manager', accounttype: 'Business' });
  documents.update('list/wattle', { printer_autokitchen: true });
  // The text after "android" adds a second parameter that names the device. The same name is the
  // id of its registration and the title of its card in the office.
  const till = await world.open('/home', { as: 'owner', screen: 'tablet', shell: 'android&device=till', stored: business });
  const office = await world.open('/home', { as: 'admin', shell: 'ios&device=office', stored: business });
  const registration = () => documents.get<DeviceRegistration>('list/wattle/Devices/till');
  // An order that is not there yet gives undefined, so a poll simply goes on.
  const state = (id: string) => documents.get<Order>(`order/${id}`)?.detail.state;
  // The office can list the till only after it has registered itself.
  await expect.poll(registration).toBeDefined();
  // The author of a link that names the device must not hear its pushes.
  expect(await till.evaluate('shell.push.token()')).toMatch(/^push-till-android-\w{6,}$/);

  await office.getByText('office', { exact: true }).click();
  await tapTopmost(office, 'Active Device List');
  const card = office.getByRole('region', { name: 'till' });
  await card.getByRole('button', { name: 'Auto Confirm' }).click();
  await office.getByRole('radio', { name: 'Done' }).click();
  // This is the button that closes the choice, not the option of the same name that was just
  // picked.
  await tapTopmost(office, 'Done');
  // The card's button takes the name of the setting, so its change from "Auto Confirm" shows that
  // the choice has been taken over.
  await card.getByRole('button', { name: 'Done' }).waitFor();

  const first = placeOrder(world, 1);
  // The choice "Done" takes an order to state 0, whereas the 15-minute confirmations further down
  // lead to 2.
  await expect.poll(() => state(first)).toBe(0);
  await till.getByText('Please check it on order manage.').waitFor();
  // The sound goes on until somebody answers the message, so the list is expected to be empty only
  // after OK.
  await expect.poll(() => till.evaluate('shell.ringing')).toEqual(['rush.mp3']);
  await tapTopmost(till, 'OK');
  await expect.poll(() => till.evaluate('shell.ringing')).toEqual([]);
  await expect.poll(() => docketsOf(world)).toEqual([first]);

  // Capacitor keeps its preferences under this prefix in a browser, and other entries stay.
  // Object.keys makes its list before the first removal, so none is skipped.
  await till.evaluate(() => {
    for (const key of Object.keys(localStorage)) if (key.startsWith('CapacitorStorage.')) localStorage.removeItem(key);
  });
  await till.reload();
  // The reloaded till no longer has its settings in those entries, so it can confirm this order
  // only if it gets the choice from elsewhere.
  const second = placeOrder(world, 2);
  await expect.poll(() => state(second)).toBe(0);
  await expect.poll(() => docketsOf(world)).toEqual([first, second]);
});

it('two tabs and a second device print an order once, and the tabs share their settings', async () => {
  const world = await openWorld();
  world.documents.update('list/wattle', { printer_autokitchen: true });
  const stored = { autoorderconfirm: '2', autoorderconfirmTime: '15' };
  const tab = await world.open('/home', { as: 'owner', stored });
  // A context of its own, with storage apart from the two tabs, and with another receipt printer
  // selected.
  const secondTill = await world.open('/home', { as: 'staff', stored: { ...stored, receiptPrintSelected: 'Second till' } });
  // A second page of the same context, which therefore reads and writes the same local storage as
  // the first tab.
  const secondTab = await tab.context().newPage();
  await secondTab.goto('/home');
  await secondTab.getByText('Wattle & Rye').first().waitFor({ state: 'attached' });

  // Three orders arrive at once, while three pages are each set to confirm and print them.
  const orders = [1, 2, 3].map(number => placeOrder(world, number));
  await expect.poll(() => orders.map(id => world.documents.get<Order>(`order/${id}`)?.detail.cooktime)).toEqual([15, 15, 15]);
  const last = placeOrder(world, 4);
  // Dockets may come out in any order, so they are sorted first. This relies on the ids from
  // placeOrder sorting in the order of their numbers.
  await expect.poll(() => docketsOf(world).sort()).toEqual([...orders, last]);

  // What is set in one tab holds in the other.
  await secondTill.context().close();
  // Loaded anew, it might ask about a docket whose printer has only just answered.
  await travel(secondTab, '/orderrecords');
  await tap(secondTab, '15m');
  await secondTab.getByRole('radio', { name: '30 mins' }).click();
  await tap(secondTab, 'Done');
  await secondTab.getByText('Started Auto Confirm').waitFor();
  // With the second till closed as well, the first tab alone is left to confirm the next order. A
  // cooking time of 30 proves that it uses what was set in the other tab, not the 15 it was opened
  // with.
  await secondTab.close();
  const next = placeOrder(world, 5);
  await expect.poll(() => world.documents.get<Order>(`order/${next}`)?.detail.cooktime).toBe(30);
});

it('a till that is reloaded over the claim that it has won offers the docket', async () => {
  const world = await openWorld();
  world.documents.update('list/wattle', { printer_autokitchen: true });
  const [till, board] = await Promise.all([
    world.open('/home', { as: 'owner', stored: { autoorderconfirm: '2', autoorderconfirmTime: '15' } }),
    openBoard(world, { as: 'staff' }),
  ]);
  const first = placeOrder(world, 1);
  await expect.poll(() => docketsOf(world)).toEqual([first]);

  // Holds back the answers to reads of the shop's claims for ten seconds, which leaves time to
  // reload the till between winning a claim and printing.
  const slow = world.cloud.switches.add({ project: PROJECT, activity: 'read', target: 'list/wattle/autoconfirm', delayMs: 10_000 });
  const second = placeOrder(world, 2);
  // The claim is already stored, although the till has not been told. Searching the whole document
  // as text makes its shape irrelevant.
  await expect.poll(() => JSON.stringify(world.documents.get('list/wattle/autoconfirm/prints'))).toContain(second);
  // The order is confirmed from the other device, so after the reload it is no longer a new one
  // that the till would confirm and print by itself.
  await tap(card(board, second), '15m');
  await expect.poll(() => world.documents.get<Order>(`order/${second}`)?.detail.state).toBe(2);
  await till.reload();
  // Reads must be quick again, or the reloaded till would wait out the same delay.
  world.cloud.switches.remove(slow);
  // The claim outlives the reload but the till cannot know whether the docket came out, so it asks
  // instead of risking a second one.
  await tapTopmost(till, 'Yes, print.');
  await expect.poll(() => docketsOf(world)).toEqual([first, second]);
});

it("with the order function refused, a guest's order at his own prices reaches the kitchen once, at the shop's prices", async () => {
  // The refused function answers with 503, an error that the world is told to expect.
  const world = await openWorld({ expectedErrors: /503/ });
  const { documents, cloud } = world;
  const { printer_setting } = documents.get<Shop>('list/wattle') ?? {};
  // The café borrows the other shop's printers and takes on the staff account, so that a till
  // stands ready there.
  documents.update('list/cafe1', { printer_setting, printer_autokitchen: true, members: ['staff'] });
  documents.update('user/staff', { shopkey: 'cafe1' });
  await world.open('/home', { as: 'staff', stored: { autoorderconfirm: '2', autoorderconfirmTime: '15' } });

  // The guest's phone holds a price that the shop does not ask.
  const [{ id: latte }] = documents.list({ collection: 'list/cafe1/menu', where: [['name', '==', 'Latte']] });
  // Both prices are set together, so the result does not depend on whether the order counts as
  // pickup or dine-in.
  const setPrice = (price: number) => documents.update(`list/cafe1/menu/${latte}`, { price_pickup: price, price_dinein: price });
  setPrice(0.1);
  const guest = await world.open('/q/t12');
  const cart = await cartWith(guest, 'Latte');
  await sees(cart, '0.10');
  cloud.switches.add({ project: PROJECT, activity: 'function', target: 'newOrderSupport', outcome: 'refuse' });
  // The price goes up to 6 at the moment when the request leaves the phone. Any earlier, the
  // guest's page could take over the new price, and the cart would no longer be at 0.10.
  await guest.route('**/newOrderSupport', route => {
    setPrice(6);
    return route.continue();
  });
  const totals: unknown[] = [];
  // Collects the total of each order as it is committed, in sequence; changes without a total add
  // nothing.
  documents.onCommit(changes => totals.push(...changes.flatMap(({ after }) => (after as Partial<Order>)?.orderinfo?.ordertotal ?? [])));
  await tap(guest, /Place order/);
  await guest.getByText('Order has done').waitFor();

  const confirmed = { orderinfo: { ordertotal: 6 }, detail: { state: 2, tableno: 12, item: [{ menuname: 'Latte', total: 6 }] } };
  await expect.poll(() => ordersAt(world, 'cafe1')).toMatchObject([{ data: confirmed }]);
  await expect.poll(() => cloud.paperPrinter.jobs.map(({ bytes }) => textOf(bytes).join())).toEqual([expect.stringMatching(/latte/i)]);
  // The first total stored is the guest's own, so the 6 checked above was put in its place
  // afterwards.
  expect(totals[0]).toBe(0.1);
});

it('a sticker that is asked for while the relay is away comes out when it is back', async () => {
  const world = await openWorld();
  const [counter] = world.documents.get<Shop>('list/wattle')?.printer_setting ?? [];
  world.documents.update('list/wattle', { printer_setting: [{ ...counter, sticker: true }] });
  const till = await world.open('/home', { as: 'owner', stored: { autoorderconfirm: '2', autoorderconfirmTime: '15' } });
  let refusals = 3;
  // The number is compared before it is lowered: with 3, 2 and 1 the socket is closed, and at 0 it
  // is let through, leaving -1. That is why a value below zero at the end proves that the relay
  // was reached.
  await till.routeWebSocket(/printers\/relay/, socket => (refusals-- > 0 ? socket.close() : void socket.connectToServer()));
  // Only sockets opened after the route is set pass through it, so the page has to connect anew.
  await till.reload();
  const id = placeOrder(world, 1);
  await expect.poll(() => docketsOf(world)).toEqual([id]);
  expect(refusals).toBeLessThan(0);
});
