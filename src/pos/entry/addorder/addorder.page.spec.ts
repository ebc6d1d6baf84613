import { describe, expect, it, vi } from 'vitest';
import { deviceKeys, KeptCart } from '#app';
import { CartLines } from '#ordering/cart';
import { DeviceStorage } from '#platform';
import { PrinterService } from '#printing';
import type { Order, OrderLine, Shop } from '#records';
import { line, order, type TestProject } from '#testing';
import { bistro, categories, cell, openEntry, worded } from './entry.fixture';

const ordersOf = async (project: TestProject) => (await project.db.list<Order>({ collection: 'order' })).map(({ data }) => data);
const stored = async (project: TestProject) => (await project.db.get<Order>('order/a'))!;
/** On no day, as it lacks their text. */
const closedNow = { label: 'Dinner', day: ['Sun' as const], text: 'PM 5:00~PM 9:00' };
const extraShot = { title: 'Custom', name: 'Extra shot', price: '0.80', quickoption: true };

describe('the cart', () => {
  it('joins equal touches, and keeps a line with an add-on apart', async () => {
    const { page, person, touch } = await openEntry(await bistro());
    await touch('latte', 'latte');
    expect([worded(page.cart.lines), page.cart.lastAddedItem?.quantity]).toEqual([['Latte x2 10'], 2]);

    page.editing.checkToggleMenuitem(page.cart.lines[0]);
    void page.editing.openCustomOption();
    await person.closeDialog({ option: extraShot });
    await touch('latte');
    expect([worded(page.cart.lines), page.cart.total, page.cart.counts.get('latte'), page.cart.selected]).toEqual([
      ['Latte x2 11.6', 'Latte x1 5'],
      16.6,
      3,
      [],
    ]);
  });

  it.each(['flatwhite', 'pie'])('never adds %s by one touch', async id => {
    const { page, person, touch } = await openEntry(await bistro());
    void touch(id);
    expect([(await person.dialog()).inputs, page.cart.lines]).toMatchObject([{ menukey: id }, []]);
  });

  it('asks again for a typed line until its price and quantity are good', async () => {
    const { page, person } = await openEntry(await bistro());
    void page.cart.instantmenu();
    const tries: Record<string, string>[] = [
      { itemname: 'Corkage', itemprice: '0.49' },
      { itemprice: '0.5', quantity: '1.5' },
      { quantity: '2' },
    ];
    for (const typed of tries) {
      await person.fill(typed);
      await person.tap('Add');
    }
    expect([person.toasts, worded(page.cart.lines)]).toEqual([
      ['The minimum item price is 50c', 'Quantity is required.'],
      ['Corkage x2 1'],
    ]);
  });

  it('leaves a waiter their own cart from another shop unless they give it up', async () => {
    const { page, person, gv, touch } = await openEntry(await bistro());
    gv.cart = [{ shopkey: 'other', item: [line({ menuname: 'Tea' })] }];
    for (const [answer, left] of [
      ['No', 'Tea'],
      ['Yes', 'Latte'],
    ]) {
      await Promise.all([touch('latte'), person.tap(answer)]);
      expect(gv.cart[0].item.map(({ menuname }) => menuname)).toEqual([left]);
    }
    expect(page.cart.total).toBe(5);
  });
});

describe('the menu', () => {
  const names = (page: Awaited<ReturnType<typeof openEntry>>['page']) =>
    page.menu.sections.map(({ items }) => items.map(({ name }) => name));

  it('is whole again after a search, and shows what is sold out meanwhile', async () => {
    const { page, person } = await openEntry(await bistro());
    page.menu.searchMenuInit();
    page.menu.searchMenuitem('Fl atW');
    expect(names(page)).toEqual([['Flat White']]);
    page.menu.searchMenuitem('f');
    expect([names(page), person.toasts]).toEqual([
      [['Flat White', 'Latte'], ['Burger'], ['Pie']],
      ['Search Keyword should be over 2 characters'],
    ]);

    page.shop.live.menus = page.shop.live.menus.map(item => (item.id === 'latte' ? { ...item, menustatus: false } : item));
    page.ngDoCheck();
    expect(names(page)).toEqual([['Flat White'], ['Burger'], ['Latte', 'Pie']]);
  });

  it.each<{ shop: Shop; folded: string[] }>([
    { shop: {}, folded: ['mains'] },
    { shop: { groupCateFunc: true }, folded: [] },
    { shop: { limittime: [{ ...closedNow, rate: 10 }] }, folded: [] },
  ])('folds a category outside its hours until it is chosen: $shop', async ({ shop, folded }) => {
    const orderedCategories = categories.map(category => ({ ...category, ...(category.name === 'Mains' && { limit: 'Dinner' }) }));
    const project = await bistro({ limittime: [closedNow], newOrderedCate: orderedCategories, ...shop });
    const { page } = await openEntry(project);
    const foldedOnes = () => page.menu.sections.filter(section => page.menu.isFolded(section)).map(({ slug }) => slug);
    expect(foldedOnes()).toEqual(folded);
    page.menu.showcate('mains');
    expect(foldedOnes()).toEqual([]);
  });

  it.each<[Shop['POSTYPE'], number, string]>([
    ['prepay', 999, 'menu'],
    ['prepay', 1000, ''],
    ['basic', 1500, 'menu'],
  ])('of a %s shop, at %i px, is alone in view: "%s"', async (POSTYPE, width, view) => {
    expect((await openEntry(await bistro({ POSTYPE }), { width })).page.screen.activatedView).toBe(view);
  });
});

it("the device's back button leads from the cart to the menu, and drops no lines unasked", async () => {
  const project = await bistro({}, { 'order/a': order({ item: [line({ quantity: 2 }), line({ menuname: 'Tea' })] }) });
  const { page, person, touch } = await openEntry(project, { orderkey: 'a', modifying: true, splitview: false, width: 390 });
  page.openCart();
  expect([await page.mayGoBack(), page.screen.activatedView, await page.mayGoBack()]).toEqual([false, 'menu', true]);
  await touch('burger');
  for (const [answer, goes] of [
    ['Cancel', false],
    ['Discard', true],
  ] as const)
    expect((await Promise.all([page.mayGoBack(), person.tap(answer)]))[0]).toBe(goes);
});

describe('a new order', () => {
  const window = cell(7, { name: 'Window' });
  const merged = { ...cell(9), mergeTableNo: '7' };
  it.each([window, merged])(
    'is placed once, for the table that was picked, with its guests and the number that was taken: %j',
    async item => {
      const project = await bistro({ useTablePax: true });
      const { page, device, person, touch } = await openEntry(project, {
        tableno: 5,
        stored: { shortno: { start: 5, end: 7, current: 7 } },
      });
      page.shop.parent.floor.gridTables = [cell(5), window];
      await Promise.all([page.destination.dineinNumber(), person.closeDialog({ item })]);
      await Promise.all([page.destination.setpax({} as Event), person.closeDialog({ pax: 3 })]);
      page.destination.toggleTimerStart();
      await page.placing.takennum();
      await touch('latte', 'burger');
      await Promise.all([page.placing.checkout(), page.placing.checkout()]);

      expect(await ordersOf(project)).toMatchObject([
        {
          orderinfo: { name: 'Sam', ordertotal: 23, pax: 3, shortno: 7, customerorder: false },
          detail: { tableno: 7, tableName: 'Window', state: 1 },
        },
      ]);
      expect(person.closings.map(({ data }) => data)).toEqual([{ tableno: 7, timerStart: true }]);
      await expect.poll(() => project.db.list({ collection: 'list/cafe1/tableTimer' })).toMatchObject([{ id: '7', data: { pax: 3 } }]);
      expect(await device.get(DeviceStorage).get(deviceKeys.shortno)).toMatchObject({ current: 5 });
    },
  );

  it.each([
    { tableno: 5, lastValue: 60, starts: true },
    { tableno: 5, lastValue: null, starts: false },
    { tableno: null, lastValue: 60, starts: false },
  ])('offers to start a timer only where one would start: $tableno, $lastValue', async ({ tableno, lastValue, starts }) => {
    const { page } = await openEntry(await bistro({ testfeature: { tableTimer: true } }), { tableno });
    page.shop.parent.timers = { tableTimerOptions: { syncTimer: true, lastValue } };
    expect(page.destination.offersTimer).toBe(starts);
  });

  it('is not placed without lines, and is named to staff when it is refused', async () => {
    const project = await bistro();
    const { page, person, touch } = await openEntry(project);
    await page.placing.checkout();
    expect(person.closings).toEqual([]);

    project.refuse('write', 'order');
    await touch('latte');
    await page.placing.checkout();
    expect(person.alerts).toEqual([expect.stringMatching(/^Order #\d{6} was not stored/)]);
  });

  it('has no note of the customer before, who has changed his mind', async () => {
    const project = await bistro();
    const { page, touch } = await openEntry(project);
    await touch('latte');
    page.placing.comment = 'NUT ALLERGY';
    page.editing.removeitem(page.cart.lines[0]);
    await touch('burger');
    await page.placing.checkout();
    expect(await ordersOf(project)).toMatchObject([{ orderinfo: { comment: null }, detail: { item: [{ menuname: 'Burger' }] } }]);
  });

  it("has no note of the waiter's own order as a guest", async () => {
    const { page, device, touch } = await openEntry(await bistro());
    device.get(KeptCart).takeBack({ shopkey: 'cafe1', comment: 'NUT ALLERGY' });
    page.cart.open();
    await touch('latte');
    expect(page.placing.comment).toBeNull();
  });

  it('keeps its table when the shop begins to be paid first', async () => {
    const { page, gv, touch } = await openEntry(await bistro(), { pickup: 'dinein', tableno: 5 });
    await touch('burger');
    page.shop.live.POSTYPE = 'prepay';
    await page.placing.prepayNeworder();
    expect([page.destination.place, gv.tbldata]).toMatchObject(['Table. 5', [{ detail: { tableno: 5 } }]]);
  });

  it('goes to the pay page unstored, and is one order when it is placed from here after all, with what the kitchen has not had', async () => {
    const project = await bistro({ POSTYPE: 'prepay', KDS: true, printer_autokitchen: true });
    const { page, device, person, gv, touch } = await openEntry(project);
    const print = vi.spyOn(device.get(PrinterService), 'printforkitchen').mockReturnValue();
    await Promise.all([page.destination.dineinNumber(), person.closeDialog({ dineinno: '12' })]);
    await touch('burger');
    for (const _ of ['Checkout', 'Back, and Checkout again']) await page.placing.prepayNeworder();
    expect(gv.tbldata).toMatchObject([{ calcedtotal: 18, detail: { dineinno: 12, tableno: null } }]);
    expect([worded(page.cart.lines), await ordersOf(project)]).toEqual([['Burger x1 18'], []]);

    await touch('latte');
    await page.placing.checkout();
    expect(await ordersOf(project)).toMatchObject([
      { orderinfo: { orderno: gv.tbldata?.[0].orderinfo.orderno }, detail: { dineinno: 12 } },
    ]);
    const printed = print.mock.calls.map(([, { detail }]) => detail.item?.map(({ menuname }) => menuname));
    expect(printed).toEqual([['Burger'], ['Latte']]);
  });

  it.each([
    { why: 'its guest goes without paying', end: 'close', recalled: ['Burger'] },
    { why: 'it is paid, while order entry is out of view', end: 'pay', recalled: [] },
    { why: 'it is placed after all', end: 'place', recalled: [] },
    { why: 'the server refuses it', end: 'refused', recalled: ['Burger'] },
  ])('that "Checkout" has printed for the kitchen is taken back only when $why', async ({ end, recalled }) => {
    const project = await bistro({ POSTYPE: 'prepay', KDS: true, printer_autokitchen: true });
    const { page, device, touch } = await openEntry(project);
    const print = vi.spyOn(device.get(PrinterService), 'printforkitchen').mockReturnValue();
    await touch('burger');
    await page.placing.prepayNeworder();
    if (end === 'refused') project.refuse('write', 'order');
    if (end === 'place' || end === 'refused') await page.placing.checkout();
    if (end === 'pay') page.modal = { classList: { contains: () => true } } as never;
    page.ngOnDestroy();
    const gone = print.mock.calls.flatMap(([, { detail }]) => detail.item!.filter(line => line.canceled));
    expect(gone.map(line => line.menuname)).toEqual(recalled);
  });
});

describe('an order that exists', () => {
  const item = [line({ menuname: 'Soup', category: 'Mains' }), line({ menuprice: 5 }), line({ menuname: 'Tea' })];
  const seated = { 'order/a': order({ tableno: 5, state: 2, item, itemstate: { item_0: 2, item_1: 0, item_2: 3 } }) };

  it('gets the lines of two waiters, and the kitchen only what is new', async () => {
    const project = await bistro({ printer_autokitchen: true, skipStatusCategory: 'Cold, Mains' }, seated);
    const [one, other] = [await openEntry(project, { orderkey: 'a' }), await openEntry(project, { orderkey: 'a' })];
    const print = vi.spyOn(one.device.get(PrinterService), 'printforkitchen').mockReturnValue();
    vi.spyOn(other.device.get(PrinterService), 'printforkitchen').mockReturnValue();
    await one.touch('burger');
    await other.touch('latte');
    await one.page.placing.placemenu();
    await other.page.placing.placemenu();

    const { detail, itemstate, orderinfo } = await stored(project);
    expect(detail.item.slice(3)).toMatchObject([
      { menuname: 'Burger', modified: true },
      { menuname: 'Latte', modified: true },
    ]);
    expect([itemstate, orderinfo.ordertotal]).toEqual([{ item_0: 0, item_1: 0, item_2: 3, item_3: 0 }, 14]);
    expect(print.mock.calls[0][1].detail.item?.map(({ menuname, modified }) => [menuname, modified])).toEqual([['Burger', undefined]]);
  });

  it.each([
    ['only what is new, once the kitchen has it', 2, [['[ Updated ]', 'Burger x1', 'Soup x1 off']]],
    ['nothing before its confirmation, which prints all', 1, []],
  ] as const)('prints %s', async (_, state, printed) => {
    const project = await bistro({ printer_autokitchen: true }, { 'order/a': order({ tableno: 5, state, item }) });
    const { page, device, touch } = await openEntry(project, { orderkey: 'a', modifying: true });
    const print = vi.spyOn(device.get(PrinterService), 'printforkitchen').mockReturnValue();
    page.editing.removeitem(page.cart.lines[0]);
    await touch('burger');
    await page.placing.placemenu();
    const dishes = (lines: OrderLine[] = []) =>
      lines.map(({ menuname, quantity, canceled }) => `${menuname} x${quantity}${canceled ? ' off' : ''}`);
    await expect.poll(() => print.mock.calls.map(call => [call[4], ...dishes(call[1].detail.item)])).toEqual(printed);
  });

  it.each([
    { why: 'where another waiter has moved its guests', printed: 9 },
    { why: 'where staff send the dishes', chosen: cell(7), printed: 7 },
  ])('has its added dishes on paper $why', async ({ chosen, printed }) => {
    const project = await bistro({ printer_autokitchen: true }, seated);
    const { page, device, person, touch } = await openEntry(project, { orderkey: 'a' });
    const print = vi.spyOn(device.get(PrinterService), 'printforkitchen').mockReturnValue();
    await touch('burger');
    if (chosen) await Promise.all([page.destination.dineinNumber(), person.closeDialog({ item: chosen })]);
    await project.db.update('order/a', { 'detail.tableno': 9 });
    await page.placing.placemenu();
    await expect.poll(() => print.mock.calls.map(([, { detail }]) => detail.tableno)).toEqual([printed]);
  });

  it('takes nothing once it is paid, and the waiter keeps the cart', async () => {
    const project = await bistro({}, seated);
    const { page, person, touch } = await openEntry(project, { orderkey: 'a' });
    await touch('burger');
    await project.db.update('order/a', { 'orderinfo.paid': 'paid' });
    await page.placing.placemenu();
    expect([person.toasts, person.closings, page.cart.onCheckout]).toEqual([['This order has been paid. Nothing was changed.'], [], false]);
    expect((await stored(project)).detail.item).toHaveLength(3);
  });

  it('is modified with its states on their dishes, and one more of a served dish is cooked', async () => {
    const project = await bistro({}, seated);
    const { page, device, person, touch } = await openEntry(project, { orderkey: 'a', modifying: true });
    page.editing.removeitem(page.cart.lines[0]);
    await touch('latte');
    const adding = touch('flatwhite');
    const made = line({ menuname: 'Flat White' });
    await person.dialog();
    device.get(CartLines).add(page.shop, [made]);
    await Promise.all([person.closeDialog({ item: made }, 'add'), adding]);
    expect(page.cart.lines.map(({ additional }) => additional)).toEqual([true, undefined, true]);

    await page.placing.placemenu();
    const { detail, itemstate } = await stored(project);
    expect(worded(detail.item)).toEqual(['Latte x1 5', 'Latte x1 5', 'Tea x1 4.5', 'Flat White x1 4.5']);
    expect(itemstate).toEqual({ item_0: 0, item_2: 3 });
  });
});
