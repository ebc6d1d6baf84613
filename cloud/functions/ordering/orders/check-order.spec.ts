/*
 * Exercises the check that an order goes through when a guest's device has written it straight to
 * the database: it is stored at the shop's prices or cancelled, and what staff did in between is
 * kept. A test sets up its own café, writes an order that carries `orderinfo.unchecked`, and reads
 * it back once the runner has finished. Writing does not wait for the check, so whatever a test
 * changes between `write` and `checked` counts as done by staff who were quicker.
 */
import { expect, it, vi } from 'vitest';
import { HOUR_MS, type Order, type Shop, shopClock, type TableCell } from '#records';
import { line, menuItem, order, shop } from '#testing/records';
import { projectWith } from '../../../services.fixture';
import { CloudError } from '../../../errors';
import { GeoPoint } from '../../documents';
import { checkNewOrder } from './check-order';

/**
 * The guest claims a cent for a dish that the shop sells at 4.50. Two of them make 0.02 as written
 * and 9 once checked, so a stored total tells whose prices won.
 */
const cheapLatte = line({ menukey: 'latte', menuprice: 0.01, quantity: 2 });
/**
 * The café's menu holds the latte alone, so an order with this line is refused.
 */
const soldOut = line({ menuname: 'Mocha' });
/** Whoever makes a text or a number of it fails. */
const unreadable = { toString: 1, valueOf: 1 } as never;

async function cafe(settings: Shop = {}) {
  const { cloud, project, documents } = await projectWith({ 'list/cafe1': shop(settings), 'list/cafe1/menu/latte': menuItem() });
  // Fixed before the order is written, so that tests can show that the check keeps this date and
  // does not put its own in place.
  const orderdate = new Date();
  return {
    documents,
    orderdate,
    write(fields: Parameters<typeof order>[0] = {}) {
      const { orderinfo, ...rest } = order({ item: [cheapLatte], ...fields });
      // The date and the mark come last, so no test's own fields can replace them. Without the
      // mark the trigger would leave the order alone.
      const written = { ...rest, orderinfo: { ...orderinfo, orderdate, unchecked: true } };
      documents.set('order/a', written);
      return written as unknown as Order;
    },
    async checked() {
      await cloud.runner.idle();
      const stored = documents.get<Order>('order/a');
      // Every test that reads through here also proves that the mark is gone. An order that kept
      // it would be taken up again by the job that runs each minute.
      expect(stored?.orderinfo).not.toHaveProperty('unchecked');
      return stored;
    },
    rings: () => cloud.outbox.pushes.list(project).length,
    runner: cloud.runner,
    project,
  };
}

it("stores a guest's own order at the shop's prices, under its date and number, and rings once though it runs twice", async () => {
  const { write, checked, rings, orderdate, runner, project } = await cafe({ surcharge: 10 });
  const after = write({ state: 2, orderinfo: { shortno: 345, cleared: true, customerorder: false } });
  // This is the first run, called by hand; the runner makes the other for the same write.
  // Whichever comes second finds no mark in its transaction and returns, so the phones ring once.
  await checkNewOrder.created?.({ path: 'order/a', id: 'a', params: {}, at: new Date(), after }, runner.resources(project));

  const stored = await checked();
  // Two lattes at 4.50 make 9. The guest's state 2 gives way to 1, because only fields that differ
  // between the written and the stored order outlive the check. Number 345 stays, as it lies above
  // the shop's own numbers and below 1000.
  expect(stored).toMatchObject({
    orderinfo: { ordertotal: 9, surcharge: 10, shortno: 345, orderdate, paid: null, customerorder: true },
    detail: { state: 1, item: [{ menuprice: 4.5, total: 9 }] },
  });
  expect([stored?.orderinfo.cleared, rings()]).toEqual([undefined, 1]);
});

// A card announced from a table is ignored, so the card-only table refuses both of its rows. In
// the last row no card is on file: the order is judged again without one, and that shop takes
// nothing else.
it.each<[string, Shop, Parameters<typeof order>[0]]>([
  ['an item that the shop does not sell', {}, { item: [cheapLatte, soldOut] }],
  ['a million of one', {}, { item: [line({ quantity: 1e6 })] }],
  ['options of no known shape', {}, { item: [{ ...cheapLatte, extra: [{ name: { toString: 1 }, items: 7, quantity: [] }] as never }] }],
  ['a key that is no text', {}, { item: [{ ...cheapLatte, sepKey: unreadable }] }],
  ['no lines', {}, { item: [] }],
  ['metres of notes', {}, { item: [{ ...cheapLatte, comment: '\n'.repeat(110) }] }],
  ['a made-up table', { gridSet: [{ tblno: 1 } as TableCell] }, { tableno: 1000 }],
  ['a card-only table', { gridSet: [{ tblno: 1, apppayRequired: true } as TableCell] }, { tableno: 1 }],
  ['a card to come at such a table', { gridSet: [{ tblno: 1, apppayRequired: true } as TableCell] }, { tableno: 1, paid: 'payrequested' }],
  ['a card to come, where none can', { appPayable: false }, { paid: 'payrequested' }],
  ['a card for a cent, where only cards pay', { shopPayable: false }, { paid: 'payrequested' }],
])('cancels one with %s, tells neither phones nor the kitchen, and leaves its table free', async (_, settings, fields) => {
  const { write, checked, rings } = await cafe(settings);
  write(fields);
  const stored = await checked();
  expect([stored?.detail.state, stored?.detail.tableno, stored?.nextstate, rings()]).toEqual([-1, null, true, 0]);
});

it('follows a party that was moved while its guest had no network', async () => {
  const { write, checked, documents } = await cafe();
  // The move is a minute old and the phone has heard of none, so it counts as news and leads from
  // table 2 to 5. No move leaves table 5, and the search ends there.
  documents.set('list/cafe1/tableMoves/2', { from: 2, to: 5, movedDate: new Date(Date.now() - 60_000) });
  write({ tableno: 2, orderinfo: { lastMove: 0 } });
  const stored = await checked();
  expect([stored?.detail.tableno, stored?.orderinfo.lastMove]).toEqual([5, undefined]);
});

it("takes an office's lunch with a note for each dish", async () => {
  const { write, checked } = await cafe();
  write({ item: Array(40).fill({ ...cheapLatte, comment: 'For Katherine from the third floor, no sugar, please' }) });
  expect((await checked())?.detail.state).toBe(1);
});

it.each([
  [9, 'payrequested'],
  [0.01, null],
])('shows an order as paid by a card only if that may be charged all of it: for %d, %s', async (agreed, paid) => {
  const { write, checked, documents } = await cafe();
  // The order comes to 9, or 900 cents. A card good for 900 stays announced; one good for a single
  // cent is dropped, and the order is accepted as unpaid instead of being cancelled.
  documents.set('server/payments/intents/a', { card: {}, agreedCents: agreed * 100 });
  write({ paid: 'payrequested' });
  expect(await checked()).toMatchObject({ orderinfo: { paid }, detail: { state: 1 } });
});

it.each([
  { who: 'its guest alone', state: 2, change: {}, paid: 'payrequested' },
  { who: 'staff, before its check,', state: 1, change: { 'detail.state': 2 }, paid: 'app-paid' },
] as const)('has an order at $paid a minute after $who called it taken', async ({ state, change, paid }) => {
  const { write, checked, documents, runner, project } = await cafe();
  documents.set('server/payments/intents/a', { card: { type: 'scheme', token: 'authorised' }, address: 'sofa' });
  write({ state, paid: 'payrequested' });
  // For the guest's row this changes nothing, so his own state 2 falls back to 1 and no card is
  // charged. Staff's 2 differs from what was written, survives the check and lets the charge go
  // ahead.
  documents.update('order/a', change);
  await checked();
  await runner.advance(project, 60_000);
  expect(documents.get<Order>('order/a')?.orderinfo.paid).toBe(paid);
});

it('shows an order from a table as unpaid, whatever card it announces', async () => {
  const { write, checked } = await cafe({ KDS: true });
  write({ tableno: 1, paid: 'payrequested' });
  expect(await checked()).toMatchObject({ orderinfo: { paid: null }, detail: { state: 2 } });
});

/** Every field that a cart writes, by its path. */
const fieldsOf = ({ orderinfo, detail }: Order) =>
  Object.entries({ orderinfo, detail }).flatMap(([part, fields]) => Object.keys(fields).map(name => `${part}.${name}`));

it('leaves no order unjudged, whatever stands in its fields', async () => {
  const { write, documents, runner } = await cafe();
  const own = write();
  // 8.64e15 is the last millisecond that a `Date` can hold, so any later time reckoned from it is
  // invalid.
  const odd = ['itemstate', 'itemsplit', 'handovers', ...fieldsOf(own)].flatMap(field =>
    [null, unreadable, [7], NaN, 8.64e15, new GeoPoint(-0, 0)].map(value => ({ field, value })),
  );
  // Left out because they decide whether and how an order is judged. One with an odd state, for
  // example, no longer counts as open, and its prices would rightly stay as written.
  const marks = ['orderinfo.unchecked', 'detail.shopkey', 'detail.state', 'orderinfo.paid'];
  const tried = odd.filter(({ field }) => !marks.includes(field));
  for (const [at, { field, value }] of tried.entries()) {
    // Both writes go in one batch, so the odd value is part of the order as created. Coming later,
    // it would pass for a change by staff and be kept.
    documents.batch(batch => {
      batch.set(`order/odd${at}`, own);
      batch.update(`order/odd${at}`, { [field]: value });
    });
  }
  await runner.idle();
  const isSound = (stored: Order | undefined) =>
    stored &&
    !stored.orderinfo.unchecked &&
    (stored.detail.state === -1 || stored.detail.item[0].menuprice === 4.5) &&
    !/valueOf|\[7\]/.test(JSON.stringify(stored));
  expect(tried.filter((_, at) => !isSound(documents.get<Order>(`order/odd${at}`)))).toEqual([]);
});

it('keeps of a cancelled one nothing that could break a screen', async () => {
  const { write, checked, orderdate } = await cafe();
  // The sold-out line gets the order refused. The bare text is dropped from the stored lines,
  // while the unreadable latte stays with a price of 0, so three lines become two.
  const item = [soldOut, 'Latte' as never, { ...cheapLatte, menuname: unreadable, menuprice: unreadable, extra: [unreadable] }];
  write({ item, orderinfo: { name: 'Cleo', comment: unreadable, ordertotal: 9 }, detail: { tableName: unreadable } });

  const stored = await checked();
  expect(stored).toMatchObject({ orderinfo: { name: 'Cleo', orderdate }, detail: { item: [{ menuname: 'Mocha' }, { menuprice: 0 }] } });
  expect(JSON.stringify(stored)).not.toContain('valueOf');
});

// Confirming leaves the order open, so the shop's prices still go in: 9 for 0.02. Once it is paid,
// or its lines differ, the total stays and the guest's prices are compared with the shop's. A
// refused order that staff have confirmed is not cancelled, but they are warned. A cancelled one
// needs no warning.
it.each([
  { did: 'confirmed it', change: { 'detail.state': 2, 'detail.cooktime': 15 }, state: 2, ordertotal: 9, told: false },
  { did: 'confirmed what is sold out', item: [soldOut], change: { 'detail.state': 2 }, state: 2, ordertotal: 4.5, told: true },
  { did: 'taken the money', change: { 'orderinfo.paid': 'paid' }, state: 1, ordertotal: 0.02, told: true },
  {
    did: 'taken the right money',
    item: [line({ menukey: 'latte' })],
    change: { 'orderinfo.paid': 'paid' },
    state: 1,
    ordertotal: 4.5,
    told: false,
  },
  { did: 'changed its lines', change: { 'detail.item': [soldOut], 'orderinfo.ordertotal': 4.5 }, state: 1, ordertotal: 4.5, told: true },
  { did: 'cancelled it', change: { 'detail.state': -1 }, state: -1, ordertotal: 0.02, told: false },
])(
  'undoes nothing when staff have $did meanwhile, and tells them of wrong prices: $told',
  async ({ item = [cheapLatte], change, state, ordertotal, told }) => {
    const { write, checked, documents } = await cafe();
    write({ item });
    documents.update('order/a', change);
    expect(await checked()).toMatchObject({ orderinfo: { ordertotal }, detail: { state } });
    expect(documents.list({ collection: 'list/cafe1/checks' })).toHaveLength(told ? 1 : 0);
  },
);

it("leaves staff who were quicker no claim of the guest's that the marketplace has been paid", async () => {
  const { write, checked, documents } = await cafe();
  write({ item: [soldOut], orderinfo: { systemcomment: 'APP-PAID', shortno: 12 }, detail: { tableName: 'Uber' } });
  // The changed state keeps the refusal from cancelling the order, so the guest's claims must be
  // removed one by one. The warning takes the place of his `systemcomment`.
  documents.update('order/a', { 'detail.state': 2 });
  const systemcomment = expect.stringContaining("the guest's own");
  expect(await checked()).toMatchObject({ orderinfo: { systemcomment, shortno: null }, detail: { state: 2, tableName: null } });
});

it('cancels no order because its check met an outage, and checks it within a minute', async () => {
  const { write, checked, runner, project } = await cafe();
  // Taken before the spy replaces the property; looked up later, it would be the mock itself.
  const check = checkNewOrder.created!;
  const trigger = vi.spyOn(checkNewOrder, 'created').mockImplementationOnce((event, resources) => {
    const get = () => Promise.reject(new CloudError('UNAVAILABLE', 'The database is away.'));
    // The copy inherits every other method from the real documents and fails only at `get`.
    // `UNAVAILABLE` is an error that may pass, so the mark stays and the job finds the order
    // within the minute.
    return check(event, { ...resources, documents: Object.assign(Object.create(resources.documents), { get }) });
  });
  write();
  await runner.advance(project, 60_000);
  trigger.mockRestore();
  expect((await checked())?.orderinfo.ordertotal).toBe(9);
});

it('leaves none waiting that cannot be changed, or has the longest of ids', async () => {
  const { write, checked, documents, runner } = await cafe();
  const check = checkNewOrder.created!;
  const trigger = vi.spyOn(checkNewOrder, 'created').mockImplementationOnce((event, resources) => {
    // This error will not pass with time. Storing the refusal fails in the same way, which leaves
    // the plain update outside a transaction to cancel the order.
    const transaction = () => Promise.reject(new CloudError('INVALID_ARGUMENT', 'The document is full.'));
    return check(event, { ...resources, documents: Object.assign(Object.create(resources.documents), { transaction }) });
  });
  const taken = write({ state: 3 });
  expect((await checked())?.detail.state).toBe(-1);
  trigger.mockRestore();

  const longest = `order/${'i'.repeat(1495)}`;
  documents.set(longest, taken);
  await runner.idle();
  expect(documents.get<Order>(longest)?.orderinfo).not.toHaveProperty('unchecked');
});

it.each([
  ['Australia/Perth', 1],
  ['America/Noronha', -1],
])("goes by the device's clock where the shop has no zone, if that may be the shop's: %s, %i", async (timeZone, state) => {
  // For this hour only, so that the shop is closed by the usual zone.
  const hour = Math.floor(shopClock({ timeZoneId: timeZone }, new Date()).time / HOUR_MS);
  // Hour 0 becomes AM 12 and hour 13 becomes PM 1, since `% 12` gives 0 at midnight and noon.
  const at = (minutes: string) => `${hour < 12 ? 'AM' : 'PM'} ${hour % 12 || 12}:${minutes}`;
  const text = `${at('00')}~${at('59')}`;
  const { write, checked } = await cafe({ timeZoneId: '', strictopenhour: true, openhours: Array(7).fill({ text }) });
  write({ orderinfo: { timeZone } });
  const { orderinfo, detail } = (await checked())!;
  expect([detail.state, orderinfo.timeZone]).toEqual([state, undefined]);
});
