import { describe, expect, it, vi } from 'vitest';
import type { MenuItem, OrderLine } from '#records';
import { line, menuItem } from '#testing/records';
import { CartLines } from '../lines/cart-lines';
import { burger, cafeWith, choice, daily, find, ITEM, optionSet, tap, toppings } from './detail.fixture';
import type { DetailPage } from './detail.page';

const names = (line: Pick<OrderLine, 'extra'>) => line.extra?.map(({ name }) => name).filter(Boolean);
const today = new Date().getDay();

describe('choosing', () => {
  it('keeps shown sets and the price in step along a chain of linked sets, and starts afresh the next time', async () => {
    const { open } = await cafeWith(burger());
    const page = open();
    const state = (page: DetailPage) => [page.choosing.shownSets.map(set => set.selectedname ?? '-').join(), page.choosing.totalamount];
    expect(state(page)).toEqual(['-,None', 10]);
    expect(state(tap(page, 'Chips and a drink', 'Cola'))).toEqual(['-,Chips and a drink,Lemonade', 16]);
    expect(state(tap(page, 'Juice'))).toEqual(['-,Chips and a drink,Juice,Crushed', 16.7]);
    expect(state(open())).toEqual(['-,None', 10]);
    expect(state(tap(page, 'None'))).toEqual(['-,None', 10]);
  });

  it('folds a full set, and refuses one choice more', async () => {
    const { open, person } = await cafeWith(burger());
    const page = tap(open(), 'Bacon', 'Cheese', 'Egg');
    expect(person.toasts).toEqual(['This option can be selected up to 2']);
    expect(page.choosing.sets[0].hide).toBe(true);
    expect(page.choosing.extra[0]).toMatchObject({ title: 'Toppings', name: 'Cheese / Bacon', nameArr: ['Cheese', 'Bacon'], price: 3.5 });
  });

  it.each([
    {
      why: 'only the dearest choice where the set says so',
      options: [{ ...toppings, atmaxprice: true }],
      taps: ['Cheese', 'Bacon'],
      total: 12,
    },
    {
      why: 'the takeaway cost where the dine-in cost is 0',
      options: [optionSet('Size', [choice('Large', 1, { addtionalcost_dinein: 0 })])],
      total: 11,
    },
    { why: "today's special", options: [daily(today, -2)], total: 8 },
    { why: "nothing for tomorrow's special", options: [daily((today + 1) % 7, -2)], total: 10 },
    {
      why: 'nothing for marks left in the stored item',
      options: [{ ...optionSet('Ice', [choice('Crushed', 1)], { parentkey: 'x' }), connectOn: true }],
      total: 10,
    },
  ])('charges at a table $why', async ({ options, taps = [], total }) => {
    const { open, gv } = await cafeWith(burger({ options }));
    gv.pickup = 'dinein';
    expect(tap(open(), ...taps).choosing.totalamount).toBe(total);
  });

  it('counts a choice up to its most', async () => {
    const page = tap((await cafeWith(burger())).open(), 'Cheese', 'Egg');
    for (let taps = 0; taps < 5; taps++) page.choosing.dupitemAdjust(find(page, 'Egg')[1], true);
    expect(page.choosing.extra[0]).toMatchObject({ name: 'Cheese / Egg x 3', nameArr: ['Cheese', 'Egg'], qtyArr: [1, 3], price: 4.5 });
  });

  it("takes the opener's price, and in a market the quantity's price from that quantity on", async () => {
    const menu = menuItem({ pricediffbyquantity: { quantity: 3, pickupprice: 3, deliveryprice: 3.5 } });
    const { open } = await cafeWith(menu, { settings: { businesstype: 'market' } });
    const page = open({ menu: { ...menu, finalPrice_takeaway: 3.825 } });
    page.choosing.increaseQuantity();
    expect(page.choosing.totalamount).toBe(7.65);
    page.choosing.increaseQuantity();
    expect([page.choosing.menuprice, page.choosing.totalamount]).toEqual([3, 9]);
  });
});

describe('adding', () => {
  it('splits a choice with a print category off, and never merges such lines', async () => {
    const { open, gv, person } = await cafeWith(burger());
    for (let adds = 0; adds < 2; adds++) {
      const page = tap(open(), 'Chips and a drink', 'Juice');
      page.choosing.increaseQuantity();
      page.choosing.increaseQuantity();
      await page.asyncAddtoCard();
    }
    const [main, juice, second] = gv.cart[0].item;
    expect([main.total, names(main)]).toEqual([45.6, ['Chips and a drink', 'Crushed']]);
    expect(juice).toMatchObject({ menuname: 'Juice', category: 'Bar', quantity: 3, total: 4.5, nosum: true, sepKey: main.sepKey });
    expect(second.sepKey).not.toBe(main.sepKey);
    expect(gv.cartcount).toBe(6);
    expect(person.closings[0]).toMatchObject({ role: 'add', data: { item: main } });
  });

  it('merges equal lines only, and adds once on a double tap', async () => {
    const { open, gv } = await cafeWith(burger());
    const noOnion = open();
    noOnion.choosing.toggleCommonOptions(noOnion.choosing.commonOptions[0]);
    for (const page of [open(), tap(open(), 'Bacon', 'Bacon'), open({ comment: 'well done' }), noOnion]) {
      await Promise.all([page.asyncAddtoCard(), page.asyncAddtoCard()]);
    }
    expect(gv.cart[0].item.map(line => [line.quantity, line.total, line.comment, names(line)])).toEqual([
      [2, 20, null, ['None']],
      [1, 10, 'well done', ['None']],
      [1, 10, null, ['None', 'No Onion']],
    ]);
    expect(gv.cartcount).toBe(4);
  });

  it('waits for a required choice', async () => {
    const { open, gv, person } = await cafeWith(burger({ options: [{ ...toppings, requireSelection: true }] }));
    const page = open();
    await page.asyncAddtoCard();
    expect([person.alerts, gv.cart]).toEqual([['Please select option(s).'], []]);
    await tap(page, 'Egg').asyncAddtoCard();
    expect(gv.cartcount).toBe(1);
  });

  it("empties another shop's cart only on a yes", async () => {
    const { open, gv, person } = await cafeWith(menuItem());
    Object.assign(gv, { cart: [{ shopkey: 'other', item: [line({ quantity: 5 })] }], cartcount: 5 });
    const page = open();
    await Promise.all([page.asyncAddtoCard(), person.tap('No')]);
    expect([gv.cart[0].shopkey, gv.cartcount, person.closings]).toEqual(['other', 5, []]);
    await Promise.all([page.asyncAddtoCard(), person.tap('Yes')]);
    expect([gv.cart.map(entry => entry.shopkey), gv.cartcount]).toEqual([['cafe1'], 1]);
  });

  it("prices for the table's guests, two when nobody counted, and adds nothing when the count cannot be read", async () => {
    const optionsByPax = [
      { paxArr: [1, 2], price: 1 },
      { paxArr: [5], price: 4 },
    ];
    const { open, gv, project, person } = await cafeWith(menuItem({ optionsByPax }));
    await project.db.set('list/cafe1/tableTimer/7', { pax: 5 });
    for (const table of ['7', 8]) {
      gv.directorderTable = table;
      await open().asyncAddtoCard();
    }
    expect(gv.cart[0].item.map(line => [line.appliedPax, line.total])).toEqual([
      [5, 8.5],
      [2, 5.5],
    ]);

    project.refuse('read', 'list/cafe1/tableTimer');
    const page = open();
    await page.asyncAddtoCard();
    expect([gv.cartcount, page.mainButton.disabled, person.toasts.length]).toEqual([2, false, 1]);
  });

  it('takes a vote in place of an order', async () => {
    const { open, gv, project, person } = await cafeWith(menuItem());
    gv.tid = 'visitor';
    await Promise.all([open({ orderVote: true }).mainButton.tap(), person.tap('Yes, Let me vote')]);
    expect(await project.db.get('list/cafe1/wannaOrderHere/visitor')).toEqual({ vote: expect.any(Number) });
    expect([person.toasts, person.closings.length, gv.cart]).toEqual([['Thanks for your vote'], 1, []]);
  });
});

describe('editing a line', () => {
  async function edited(menu: MenuItem | undefined, addedmenu: OrderLine, change: (page: DetailPage) => unknown = () => undefined) {
    const { open, person } = await cafeWith(menu ?? menuItem());
    const page = open({ addedmenu, menukey: menu ? 'item' : 'removed', orderedtype: 'dinein' });
    await expect.poll(() => page.loading).toBe(false);
    change(page);
    page.editoption();
    return person.closings[0].data as Pick<OrderLine, 'extra' | 'total'>;
  }

  it("finds a cart line's choices again, the split-off one too", async () => {
    const { open, device, person } = await cafeWith(burger());
    await tap(open(), 'Bacon', 'Chips and a drink', 'Juice').asyncAddtoCard();
    const [main] = device.get(CartLines).lines;
    const page = open({ addedmenu: main });
    await expect.poll(() => page.choosing.totalamount).toBe(18.7);
    page.choosing.increaseQuantity();
    page.editoption();
    expect(person.closings[1].data).toMatchObject({
      quantity: 2,
      total: 34.4,
      extra: main.extra,
      sepratedItems: [{ menuname: 'Juice', quantity: 2, total: 3, modified: true }],
    });
  });

  it("keeps the ordered price of a single choice, staff's add-ons and the guest surcharge", async () => {
    const extra = [
      { title: 'Toppings', name: 'Cheese / Pickle', nameArr: ['Cheese', 'Pickle'], price: 9 },
      { title: 'Meal', name: 'Chips and a drink', price: 3 },
      { randomkey: 'onion', title: '', name: 'No Onion', price: 0 },
      { title: 'Custom', name: 'Box', price: 2, quickoption: true },
      { name: 'For five', paxArr: [5], pax: 5, price: 4 },
    ];
    const result = await edited(burger(), line({ menuprice: 8, quantity: 2, extra }));
    expect(names(result)).toEqual(['Cheese', 'Chips and a drink', 'No Onion', 'Box', 'For five']);
    expect(result.total).toBe(2 * (8 + 1.5 + 3 + 2 + 4));
  });

  it.each([
    ['choice', burger()],
    ['item', undefined],
  ])('loses nothing when the %s has left the menu', async (_, menu) => {
    const result = await edited(menu, line({ menuprice: 8, extra: [{ title: 'Meal', name: 'Salad', price: 3 }] }), page =>
      page.choosing.increaseQuantity(),
    );
    expect([names(result), result.total]).toEqual([['Salad'], 22]);
  });
});

describe('the sold-out switch', () => {
  const milk = optionSet('Milk', [choice('Oat', 1), choice('Soy', 0.5)]);

  it('changes that one mark in the item as it is stored now, and moves on to the next choice', async () => {
    const { open, project, person } = await cafeWith(menuItem({ options: [milk] }), { uid: 'staff' });
    const page = open();
    await project.db.update(ITEM, { options: [toppings, { ...milk, connectOnBlock: true }] });
    await page.makeSoldout(...find(page, 'Oat'));
    await page.makeSoldout(...find(page, 'Soy'));
    expect((await project.db.get<MenuItem>(ITEM))?.options).toEqual([
      toppings,
      optionSet('Milk', [choice('Oat', 1, { soldout: true }), choice('Soy', 0.5)]),
    ]);
    expect([page.choosing.sets[0].selectedname, page.choosing.totalamount]).toEqual(['Soy', 5]);
    expect(person.toasts).toEqual(['At least one choice should be not soldout']);
  });

  it('changes nothing on the screen when the write is refused, and says so', async () => {
    const { open, project, person } = await cafeWith(menuItem({ options: [milk] }), { uid: 'staff' });
    project.refuse('write', 'list/cafe1/menu');
    const page = open();
    await page.makeSoldout(...find(page, 'Oat'));
    expect([page.choosing.sets[0].selectedname, find(page, 'Oat')[1].soldout, person.toasts.length]).toEqual(['Oat', undefined, 1]);
  });
});

it('shows what the menu editor has saved, at its new price, and tells its opener', async () => {
  const { open, project, person } = await cafeWith(menuItem(), { uid: 'staff' });
  const parent = { updatemenu: vi.fn() };
  const page = open({ menu: { ...menuItem(), finalPrice_takeaway: 4.5 }, parent });
  const editing = page.edit();
  await project.db.update(ITEM, { name: 'Big Latte', price_pickup: 6 });
  await Promise.all([editing, person.closeDialog({ reload: true })]);
  expect([page.title, page.choosing.totalamount]).toEqual(['Big Latte', 6]);
  expect(parent.updatemenu).toHaveBeenCalledWith('item', expect.objectContaining({ id: 'item', price_pickup: 6 }));
});
