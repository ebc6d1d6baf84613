/*
 * Runs the customer's part of the home page against a test project, from the stored documents to
 * the list, the toasts and the dialogs. Each test fills the project, opens the page as the same
 * customer and then changes documents or calls the methods behind the buttons. Live queries
 * deliver later, so results are mostly polled for.
 */
import { expect, it } from 'vitest';
import { projectWith, type TestProject } from '#testing';
import { jobOf } from '../../delivery.fixture';
import { openHome, orderOf, town } from '../home.fixture';
import { shownCards } from './card-fields';

/**
 * Waits for the first load to end, so a test can read the list right away. `numbers` is a function
 * because the feed replaces the list with each change.
 */
async function asCasey(project: TestProject) {
  const home = await openHome(project, { uid: 'casey' });
  await expect.poll(() => home.page.orders.loading).toBe(false);
  return { ...home, numbers: () => shownCards(home.page.orders.orderlist).map(card => card.orderinfo.orderno) };
}

it("lists the customer's four newest orders, keeps those pushed out, and finds more", async () => {
  const own = Object.fromEntries([1, 2, 3, 4, 5, 6].map(number => [`order/${number}`, orderOf('casey', number)]));
  // One order belongs to another customer and one is not marked as a customer's order. Both have
  // higher numbers than the rest, so they would show up if the query let them through.
  const foreign = { 'order/sams': orderOf('sam', 8), 'order/typed': orderOf('casey', 9, { customerorder: false }) };
  const project = await projectWith({ ...town, ...own, ...foreign });
  const { page, numbers } = await asCasey(project);
  expect(numbers()).toEqual(['6', '5', '4', '3']);

  await project.db.set('order/7', orderOf('casey', 7));
  // Order 3 no longer belongs to the newest four, yet its card stays.
  await expect.poll(numbers).toEqual(['7', '6', '5', '4', '3']);
  await page.orders.loadmore();
  await expect.poll(numbers).toEqual(['7', '6', '5', '4', '3', '2', '1']);
  expect(page.orders.loadingmore).toBe(false);
});

it("finds a regular's older orders at a large shop, whose copies are too much to be read at once, and follows the newest", async () => {
  // Sixty names of 5000 characters make about 300,000 in each order, and more than five million in
  // all eighteen.
  const detail = { shopcatelist: Array(60).fill({ name: 'x'.repeat(5000) }) };
  const own = Object.fromEntries(Array.from({ length: 18 }, (_, at) => [`order/${at + 1}`, orderOf('casey', at + 1, { detail })]));
  const project = await projectWith(town);
  for (const [path, data] of Object.entries(own)) await project.db.set(path, data);
  const { page, numbers } = await asCasey(project);
  // Up to 12 the orders come from the live query. The steps to 16 and 18 go beyond what is
  // followed and need the single reads of older orders; the last finds only two more.
  for (const count of [8, 12, 16, 18]) {
    await page.orders.loadmore();
    await expect.poll(numbers, { timeout: 20_000 }).toHaveLength(count);
  }
  // The newest order has to be live still, after the older ones were read only once.
  await project.db.update('order/18', { 'detail.state': 3 });
  await expect.poll(() => page.orders.orderlist[0].detail.state).toBe(3);
  // Megabytes are stored and read again and again.
}, 60_000);

it('feeds one card from its order, its delivery and its review, with one live query each', async () => {
  const project = await projectWith({
    ...town,
    'order/a': { ...orderOf('casey', 1, { pickup: 'delivery', orderinfo: { shopreviewkey: 'r' } }), feedback: { shopRating: 1 } },
    'delivery/a': jobOf('a'),
    'review/r': { shopRating: 4 },
  });
  const { page, person } = await asCasey(project);
  const card = () => page.orders.orderlist[0];
  // Each change passes through the feed again and must not open another query for the delivery or
  // the review.
  for (let cooktime = 1; cooktime <= 20; cooktime++) await project.db.update('order/a', { 'detail.cooktime': cooktime });
  await project.db.update('delivery/a', { status: 6 });

  // The rating of 4 comes from the review's own document and wins over the order's copy with its
  // 1.
  await expect.poll(() => [card().detail.cooktime, card().deliveryinfo?.state, card().feedback]).toEqual([20, '3', { shopRating: 4 }]);
  expect(project.liveQueries.filter(({ description }) => /delivery|review/.test(description))).toHaveLength(2);

  await project.db.delete('review/r');
  await expect.poll(() => card().feedback).toBe('removed');
  await page.orders.tipmodal(card());
  expect([person.toasts, person.sees('modal')]).toEqual([['This review has been removed'], false]);
});

it('asks nobody what they think of the restaurant that they work for', async () => {
  const project = await projectWith({ ...town, 'order/a': orderOf('casey', 1) });
  const { page, person } = await asCasey(project);
  // The shop is taken from the order on the page, so that the two keys match.
  await project.db.update('user/casey', { shoplist: [{ shopkey: page.orders.orderlist[0].detail.shopkey, role: 'staff' }] });
  await expect.poll(() => page.gv.user?.shoplist).toHaveLength(1);
  await page.orders.tipmodal(page.orders.orderlist[0]);
  expect([person.toasts, person.sees('modal')]).toEqual([['You cannot rate a restaurant that you work for'], false]);
});

it('lists the other orders beside one whose dishes a shop has overwritten with nonsense', async () => {
  // A string has no `map`, so this order fails while its card is being built, and the feed has to
  // pass over it alone.
  const overwritten = { ...orderOf('casey', 2), detail: { ...orderOf('casey', 2).detail, item: 'none' } };
  const { numbers } = await asCasey(await projectWith({ ...town, 'order/a': orderOf('casey', 1), 'order/b': overwritten }));
  expect(numbers()).toEqual(['1']);
});

it('hides a card for good, and brings it back when that is refused', async () => {
  const project = await projectWith({ ...town, 'order/a': orderOf('casey', 1), 'order/b': orderOf('casey', 2) });
  const { page, person, numbers } = await asCasey(project);
  // `remove` waits for the answer to its alert, so the tap has to run alongside it; awaiting
  // `remove` first would never end.
  const remove = async (orderkey: string) => Promise.all([page.orders.remove(orderkey), person.tap('Yes, remove this.')]);
  await remove('a');
  expect(await project.db.get('order/a')).toMatchObject({ hidemain: true });

  project.refuse('write', 'order');
  await remove('b');
  // Order 1 stays hidden from the first removal, and order 2 is back because its write was
  // refused.
  await expect.poll(numbers).toEqual(['2']);
  expect(person.toasts).toEqual(['The order could not be removed. The server refused the change.']);
});

it('reads the orders anew at each entry once an order has been placed', async () => {
  const project = await projectWith({ ...town, 'order/a': orderOf('casey', 1) });
  const { page, numbers } = await asCasey(project);
  await project.db.delete('order/a');
  await project.db.set('order/b', orderOf('casey', 2));
  // A deleted order keeps its card while the feed runs, so both are listed until the page is
  // entered with the refresh flag set.
  await expect.poll(numbers).toEqual(['2', '1']);
  page.gv.refreshhomerequire = true;
  page.ionViewDidEnter();
  await expect.poll(numbers).toEqual(['2']);
});

it('dials a number with its plus, and tells when there is none', async () => {
  const { page, device, person } = await asCasey(await projectWith(town));
  await page.orders.call(orderOf('casey', 1).detail);
  await page.orders.call(orderOf('casey', 1, { shopkey: 'bar' }).detail);
  // `calltodriver` passes no text of its own, so the last toast has the wording of `dial`.
  page.orders.calltodriver({ contact: '' });
  expect(JSON.stringify(device.shell.journal.of('opened'))).toContain('tel:+61755501234');
  expect(person.toasts).toEqual(['No contact number found.', 'No contact number found. []']);
});
