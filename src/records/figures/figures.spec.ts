/*
 * Feeds small hand-made orders and bills through `figuresOfDay`, and the days that result through
 * `sumOfFigures`, then checks the figures that come out. The helpers at the top fill in a plain
 * paid order or bill, so that a case names just the fields it is about. Ids are given by position,
 * and bills and shared refunds point at orders by those same ids. Expectations use
 * `toMatchObject`: fields that are not named are not compared, but a list must have the length
 * given, so an empty object in one stands for an entry that must exist. The last block replaces
 * one field at a time with junk to show that the rest of the day still counts.
 */
import { describe, expect, it, vi } from 'vitest';
import { line, menuItem, order, stamp } from '#testing';
import type { Bill, BillAdjust, Order, SubBill } from '..';
import { figuresOfDay, listedItem, noFigures, storedFigures, sumOfFigures } from '.';

const at = (time: string) => stamp(`2024-03-06T${time}`);
const sold = (fields: Parameters<typeof order>[0] = {}) => order({ state: 0, paid: 'paid', orderdate: at('09:10'), ...fields });
/**
 * The first document is `o1`, the second `o2`. `orderkeyArr` in the bills and in shared refunds
 * relies on this numbering.
 */
const withIds = <Data>(list: Data[]) => list.map((data, turn) => ({ id: `o${turn + 1}`, data }));

/**
 * Parts are paid by default and have an empty `item` list, which is still truthy: without it
 * `figuresOfBill` would treat the sub-bill as not yet counting, and its payments would reach
 * nothing but `todayreceived`.
 */
function bill(parts: Partial<SubBill>[], fields: Partial<Bill> = {}): Bill {
  const data = parts.map(part => ({ item: [], subtotal: 0, total: 0, paydone: true, ...part }));
  const lists = { orderkeyArr: ['o1'], ordernoArr: ['100001'], stateArr: [0 as const] };
  return { shopkey: 'cafe1', createdDate: at('09:40'), tbldata: [sold({ tableno: 12 })], data, ...lists, ...fields };
}

/**
 * With a reset at 5 the chart's hours run from 5 through 23 and on to 4. Cakes have no
 * `groupCate`, so hot drinks alone make up the group Drinks.
 */
const shop = {
  resettime: 5,
  categories: [
    { name: 'Cakes', slug: 'cakes' },
    { name: 'Hot Drinks', slug: 'hotdrinks', groupCate: [{ name: 'Drinks', slug: 'drinks' }] },
  ],
  totalMenulist: [
    { id: 'latte', data: menuItem() },
    { id: 'tea', data: menuItem({ name: 'Tea' }) },
    { id: 'cake', data: menuItem({ name: 'Cake', category: 'Cakes' }) },
  ].map(listedItem),
};
const dayOf = (orders: Order[], bills: Bill[] = []) => figuresOfDay({ orders: withIds(orders), bills: withIds(bills) }, shop);

/**
 * The rate repeats the amount, and the report prints it without its sign: -10 for "Staff" becomes
 * "Staff $10".
 */
function adjust(name: string, amount: number, fields: Partial<BillAdjust> = {}): BillAdjust {
  return { title: amount < 0 ? 'discount' : 'addlcharge', name, amount, rate: amount, type: '$', ...fields };
}
const cash = (received: number) => bill([{ paid: [{ type: 'Cash', received }] }]);
/**
 * Two plates at 4.50 make 9. When a bill holds two separate splits of these lines, the plate chart
 * must show 18 and the discount 2, however many shares list them.
 */
const plates = [line({ menuname: 'Red', quantity: 2, plateitem: true, adjust: [adjust('Old', -1)] })];

// Change comes off before a refund: 50 received less 8 is 42 taken, and 42 given back leaves 0 in
// `todayCash`, while `billTotal` keeps the 42 because `billrefund` has it too. In the shares of 4,
// 4 and 2, the parts 1/4, 1/4 and 1/2 add up to one whole, so they form one group together with
// the `carryout` part. For the lowest bill, 5, 0, 3 goes from 5 to 0, and the 0 then gives way to
// 3.
it.each<{ why: string; bills: Bill[]; figures: object }>([
  {
    why: 'cash that was refunded after change',
    bills: [bill([{ paid: [{ type: 'Cash', received: 50, change: 8, refunded: 42 }] }])],
    figures: {
      todayCash: 0,
      todayreceived: 50,
      todaychanges: 8,
      billrefund: 42,
      billTotal: 42,
      billrefundList: [{ amount: -42, type: 'partly', ordertype: 'Table.12', ordernoStr: '#100001', paymethod: ['Cash'] }],
    },
  },
  {
    why: 'no refund of what had been paid beyond the bill',
    bills: [bill([{ paid: [{ type: 'Cash', received: 10, refunded: 2.65, refundedSurplus: 2.65 }] }])],
    figures: { todayCash: 7.35, todayreceived: 10, billrefund: 0, billTotal: 7.35, billrefundList: [] },
  },
  {
    why: 'only the way in of cash that was taken before its bill was paid, or given back because its order was cancelled',
    bills: [
      bill([{ paydone: false, paid: [{ type: 'Cash', received: 15, change: 1, refunded: 10 }] }]),
      { ...bill([{ paid: [{ type: 'Cash', received: 7, refunded: 7 }] }]), stateArr: [-1] },
    ],
    figures: { todayCash: 0, todayreceived: 21, todaychanges: 0, billrefund: 0, billTotal: 0 },
  },
  {
    why: 'a tip, which is no sale',
    bills: [bill([{ paid: [{ type: 'Card', received: 5, tip: true }] }])],
    figures: { billtips: 5, cardtips: 5, cardtipCount: 1, todayCredit: 0, billTotal: 0 },
  },
  {
    why: 'what was given back of a tip as a payment and its refund',
    bills: [50, 20].map(refunded => bill([{ paid: [{ type: 'Cash', received: 50, refunded, refundedSurplus: refunded, tip: true }] }])),
    figures: { billtips: 30, cashtipCount: 1, todayCash: 0, todayreceived: 70, billrefund: 70 },
  },
  {
    why: 'a refunded online payment without its fee',
    bills: [bill([{ paid: [{ type: 'AppPaid', received: 20, refunded: 20 }], adjusttotal: [adjust('Processing fee', 0.66)] }])],
    figures: { todayOnline: expect.closeTo(0), billrefund: 19.34, billsurcharge: 0 },
  },
  {
    why: 'each share of an inherited discount',
    bills: [bill([1, 2].map(() => ({ splitby: 2, adjusttotal: [adjust('Staff', -10, { inherit: 'yes' })] })))],
    figures: { billdiscount: 10, count_billdc: 2, billdiscountList: [{ amount: -5, name: 'Staff $10', orderkey: 'o1' }, { amount: -5 }] },
  },
  {
    why: 'the lines of a split once, also with a part that was paid before it, and those of the next split again',
    bills: [
      bill([{ splitby: 2 }, { splitby: 2 }, { carryout: 3 }, { splitby: 2 }, { splitby: 2 }].map(part => ({ ...part, item: plates }))),
    ],
    figures: {
      itemdiscount: 2,
      itemdiscountList: [{ name: 'Old $1 / Red' }, {}],
      barChartData: [{}, { data: expect.arrayContaining([18]) }],
    },
  },
  {
    why: 'the lines of a split once, of which a share was partly paid and split again',
    bills: [bill([{ splitby: 4 }, { splitby: 4 }, { carryout: 3 }, { splitby: 2 }].map(part => ({ ...part, item: plates })))],
    figures: { itemdiscount: 1, itemdiscountList: [{}] },
  },
  {
    why: 'the money of a table whose first order was cancelled, but not that of a cancelled or open bill',
    bills: [
      { ...cash(5), stateArr: [-1, 0] },
      { ...cash(7), stateArr: [-1] },
      bill([{ paydone: false, paid: [{ type: 'Cash', received: 9 }] }]),
    ],
    figures: { todayCash: 5, billCount: 3 },
  },
  { why: 'a bill of nothing as the lowest until the next', bills: [5, 0, 3].map(cash), figures: { lowestBill: 3, highestBill: 5 } },
])('counts $why', ({ bills, figures }) => expect(dayOf([sold()], bills)).toMatchObject(figures));

it('counts orders by their marks, and a bill’s refund only once', () => {
  // Both orders carry the same refund of 2 and name each other, so dine-in comes to 9 - 2 = 7 and
  // not to 5.
  const together = { refundamount: 2, orderkeyArr: ['o1', 'o2'] };
  const figures = dayOf([
    sold({ tableno: 3, orderinfo: together }),
    sold({ tableno: 3, orderinfo: together }),
    sold({ paid: 'app-paid', item: [line({ menuprice: 20, gstfree: true })], orderinfo: { surcharge: 10, refundamount: 1 } }),
    sold({ paid: 'app-paid', orderinfo: { toMerchant: true } }),
    sold({ paid: 'pay-failed', pickup: 'delivery', item: [line(), line({ canceled: true })], orderdate: stamp('2024-03-07T04:30') }),
    sold({ paid: null }),
    sold({ state: -1 }),
  ]);
  // The order of 20 has a surcharge of 10%, which is 2, and 1 given back: 20 + 2 - 1 = 21 paid by
  // app. Sales without discounts are four orders at 4.50 plus 20, which is 38; the unpaid and the
  // cancelled order add nothing. Takeaway leaves the surcharge out: 20 + 4.50 - 1 = 23.50.
  expect(figures).toMatchObject({
    todayapppay: 21,
    docketsurcharge: 2,
    totalamount_withoutdc: 38,
    gstfreeAmount: 20,
    ordertypes: { dinein: 2, takeaway: 2, delivery: 1, missing: 0 },
    ordertypesTotal: { dinein: 7, takeaway: 23.5, delivery: 4.5 },
  });
  // An order at 04:30 on the next calendar day still belongs to this business day, in its last
  // hour.
  expect([figures.barChartLabels.at(-1), figures.barChartData[0].data.at(-1)]).toEqual(['AM 4', 4.5]);
});

it.each([
  { why: 'with a card fee', refundamount: 4.57 },
  { why: 'with a discount', refundamount: 4 },
])('counts no sales of an order type for what was refunded whole $why', ({ refundamount }) => {
  // The two orders sell 9 together, and neither refund amount equals that. Takeaway must still
  // come to exactly 0, not to a remainder of the subtraction.
  const orderinfo = { refundamount, refundcount: 1, refunded: true, orderkeyArr: ['o1', 'o2'] };
  expect(dayOf([sold({ orderinfo }), sold({ orderinfo })]).ordertypesTotal.takeaway).toBe(0);
});

const large = { title: 'Size', name: 'Large', price: 1 };
/**
 * Without a key or a category a line is known by its name alone, and its money goes under "No
 * Category".
 */
const typed = (menuname: string) => line({ menuname, menukey: null, category: undefined, menuprice: 5 });
/**
 * It shares the key of the latte but is a choice printed by itself, so it must stay a row of its
 * own.
 */
const shot = (quantity: number) => line({ menukey: 'latte', menuname: 'Shot', printSeparateItem: true, menuprice: 1, quantity });
/**
 * Lattes come to 3 × (4.50 + 1) = 16.50, shots to 3 and typed dishes to 10. Drinks therefore have
 * 19.50 of 29.50, or 66.1%. The option "None" must not be listed.
 */
const trade = [
  sold({ item: [line({ extra: [large], quantity: 2 }), shot(2), typed('Soup')] }),
  sold({ item: [line({ extra: [large, { title: 'Milk', name: 'None' }] }), shot(1), typed('Pie')] }),
];

it('lists what was sold, and what was not', () =>
  expect(dayOf(trade)).toMatchObject({
    moneyData: {
      data: [
        { menuname: 'Latte', count: 3, total: 16.5, options: [{ name: 'Large', qty: 3 }] },
        { menuname: 'Shot', count: 3, total: 3 },
        { menuname: 'Pie' },
        { menuname: 'Soup' },
      ],
      catdata: [{ slug: 'hotdrinks' }, { category: 'No Category', slug: 'nocategory', total: 10 }],
    },
    groupcatnames: [{ groupCate_name: 'Drinks', ratio: expect.closeTo(66.1) }],
    unsoldMenulist: [{ id: 'cake' }, { id: 'tea' }],
  }));

it('lists a dish once whose category got another name, also where an earlier day has the old one', () => {
  // `formerly` ties the old name to the new one. The sum needs the categories as well, since the
  // earlier day was reckoned with the old name and has it in its rows.
  const renamed = { ...shop, categories: [{ name: 'Coffee & Tea', slug: 'coffee&tea', formerly: ['Hot Drinks'] }] };
  const orders = [sold(), sold({ item: [line({ category: 'Coffee & Tea' })] })];
  const day = figuresOfDay({ orders: withIds(orders), bills: [] }, renamed);
  for (const [{ moneyData }, count] of [[day, 2] as const, [sumOfFigures([dayOf([sold()]), day], renamed.categories), 3] as const])
    expect(moneyData).toMatchObject({ data: [{ category: 'Coffee & Tea', count }], catdata: [{ slug: 'coffee&tea', count }] });
});

it('lists a dish once that got another name, under the latest, and each of its choices by itself', () => {
  const combo = (menuname: string, drink: string) =>
    sold({ item: [line({ menukey: 'lunch', menuname }), line({ menukey: 'lunch', menuname: drink, printSeparateItem: true })] });
  // The order of the days matters: the second is the later one, so its "Big Lunch" names the
  // summed row.
  const [first, second] = [dayOf([combo('Lunch', 'Beer'), combo('Lunch Set', 'Beer')]), dayOf([combo('Big Lunch', 'Lemonade')])];
  const rows = ({ moneyData }: typeof first) => moneyData.data.map(({ menuname, count }) => `${count} ${menuname}`);
  expect([rows(first), rows(sumOfFigures([first, second]))]).toEqual([
    ['2 Lunch Set', '2 Beer'],
    ['3 Big Lunch', '2 Beer', '1 Lemonade'],
  ]);
});

it('counts no payment for a card that is yet to be charged', () =>
  expect(dayOf([sold({ paid: 'payrequested' })])).toMatchObject({ todayapppay: 0 }));

// With nothing sold, the list of unsold dishes must be empty and not the whole menu.
it('counts what guests pay on a day on which nobody orders, for what they had the evening before', () =>
  expect(dayOf([], [cash(5)])).toMatchObject({ todayCash: 5, todayreceived: 5, billCount: 1, unsoldMenulist: [] }));

it('leaves out the whole of what it cannot read, and says how many', () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  // The first payment is readable, but the second makes the whole bill fail, so the 100 must not
  // show up in the day's cash.
  const halfGood = bill([{ paid: [{ type: 'Cash', received: 100 }] }, { paid: [{ type: 'Cash', received: 'much' as never }] }]);
  // It has no docket and no order keys, yet it can be read: its time then comes from
  // `createdDate`. Cash is thus 5 + 3 = 8, and the three left out are two orders and the half-good
  // bill.
  const bare = { data: cash(3).data, createdDate: at('10:00') } as unknown as Bill;
  const figures = dayOf([sold(), sold({ item: [line(), line({ total: NaN })] }), {} as Order], [cash(5), halfGood, bare]);
  expect(figures).toMatchObject({ leftOut: 3, todayCash: 8, billCount: 2, totalamount_withoutdc: 4.5 });
});

it('counts an option once where an older report does not say how often it was sold', () => {
  // `qty` is missing here. Each day must count the option once, which gives 2 and not NaN.
  const data = [{ menuname: 'Latte', count: 1, total: 5, options: [{ title: 'Size', name: 'Large' }] }];
  const day = storedFigures({ moneyData: { data, catdata: [] } } as never);
  expect(sumOfFigures([day, day]).moneyData.data).toMatchObject([{ count: 2, options: [{ qty: 2 }] }]);
});

it('sums days without changing them', () => {
  // The empty day in the middle must not pull the lowest bill down to 0.
  const days = [dayOf(trade, [cash(5.5)]), noFigures(), storedFigures(dayOf(trade, [cash(7)]))];
  // Taken before the sum, as `addEntry` adds to present entries in place and copies a new one just
  // one level deep. A nested list that was changed by mistake would show in this text.
  const before = JSON.stringify(days);
  expect(sumOfFigures(days)).toMatchObject({
    lowestBill: 5.5,
    highestBill: 7,
    moneyData: {
      data: [{ count: 6, options: [{ qty: 6 }] }, { menuname: 'Shot', count: 6 }, { menuname: 'Pie', total: 10 }, { menuname: 'Soup' }],
    },
    groupcatnames: [{ ratio: 100 }],
  });
  expect(JSON.stringify(days)).toBe(before);
});

describe('whatever a single field holds', () => {
  // Many optional fields are filled in because `spoilt` can replace just those that are there. A
  // field the figures begin to read should be added here too.
  const dish = line({
    extra: [large],
    adjust: [adjust('Old', -1)],
    plateitem: true,
    platecolor: 'red',
    selectedPlate: { price: 3 } as never,
    selectedPlateIdx: 1,
    gstfree: true,
    addlcharge: true,
    quickmenu: true,
  });
  const item = [dish, line({ category: 'Cakes' })];
  const online = sold({ paid: 'app-paid', item, orderinfo: { refundamount: 1, surcharge: 10, orderkeyArr: ['o2'], pax: 2 } });
  const paid = [{ type: 'Cash' as const, received: 9, change: 1, refunded: 2, refundReason: 'Cold', tip: false }];
  const full = bill([{ item: [dish], splitby: 2, carryout: 1, paid, adjusttotal: [adjust('Staff', -2, { inherit: 'yes' })] }], {
    tbldata: [online],
  });
  // The last one cannot be turned into text: using it in a template string throws.
  const junk: unknown[] = [undefined, 'much', 5, NaN, [null], { toString: 1 }];

  /** Copies of a document, each with one field replaced, however deep it stands. */
  function* spoilt<Value>(value: Value): Generator<Value> {
    for (const other of junk) yield other as Value;
    // Stamps are replaced whole and not entered.
    if (typeof value !== 'object' || !value || 'toDate' in value) return;
    // The copies share whatever was not replaced, and the original stays as it was. An object with
    // one plain field yields twelve values: six in place of the object and six in place of the
    // field.
    for (const [key, field] of Object.entries(value))
      for (const other of spoilt(field as unknown))
        yield (Array.isArray(value) ? value.with(Number(key), other) : { ...value, [key]: other }) as Value;
  }

  it.each([
    { what: 'an order', days: () => [...spoilt(online)].map(bad => dayOf([sold(), bad], [cash(5)])) },
    { what: 'a bill', days: () => [...spoilt(full)].map(bad => dayOf([sold()], [cash(5), bad])) },
  ])('$what takes no more than itself out of the report', ({ days }) => {
    vi.spyOn(console, 'warn').mockReturnValue();
    for (const figures of days()) {
      // These are lower bounds, since a spoilt document may still be readable and add its own
      // money. The sound order of 4.50 and the sound bill of 5 must be there in either case.
      expect(figures).toMatchObject({
        todayCash: expect.toSatisfy(cash => cash >= 5),
        totalamount_withoutdc: expect.toSatisfy(sum => sum >= 4.5),
      });
      expect(Object.values(figures).filter(Number.isNaN)).toEqual([]);
    }
  });
});
