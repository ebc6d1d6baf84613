import { describe, expect, it, vi } from 'vitest';
import type { CustomerScreenFeed, OrderLine, Shop } from '#records';
import { printer } from '#testing';
import type { DividePage } from '../divide/divide.page';
import { adjust, dish, docketOf, payCash, redPlate, separate, tillOf } from './pay.fixture';
import type { PayatshopPage } from './payatshop.page';

const totals = (page: PayatshopPage) => page.sale.splitbill.map(bill => bill.total);
const wine = (price: number) => dish('Shiraz', price, { category: 'Wine' });
const cigar = (price: number) => dish('Cigar', price, { category: 'Tobacco' });
const dishes = (...prices: number[]) => prices.map((price, at) => dish(`Dish ${at}`, price));
const fish = () => dish('Fish', 0, { quantity: 2, requirePrice: true, requirePriceKey: 'k', extra: [{ name: 'Chips', price: 1.5 }] });

async function open(lines: OrderLine[], shop: Shop = {}, surcharge?: number) {
  const till = await tillOf(shop, { 'list/cafe1/private/codes': { password_manage: '1234' } });
  return { ...till, page: till.checkOut(docketOf(lines, { surcharge })) };
}

describe('what a bill costs', () => {
  it("goes by an older shop's categories too", async () => {
    const orderedCategories = [{ name: 'Wine', slug: 'wine', nodiscount: true }];
    const { page } = await open([...dishes(80), wine(20)], { newOrderedCate: undefined, orderedCategories });
    adjust(page, 'discount', '10%');
    expect(totals(page)).toEqual([92]);
  });

  type Case = [why: string, lines: OrderLine[], surcharge: number, act: (page: PayatshopPage) => unknown, totals: number[]];
  it.each<Case>([
    ['the surcharge follows the lines', dishes(30, 20), 10, page => separate(page, 1), [33, 22]],
    [
      'plates bear it on their own sub-bill',
      dishes(30, 20),
      10,
      page => (separate(page, 1), page.lines.plateCalc(redPlate, 3)),
      [33, 36.85],
    ],
    ['an exempt line never bears it', [...dishes(10, 20), cigar(20)], 10, page => separate(page, 0, 2), [22, 31]],
    ['whatever its category was called', [...dishes(10), dish('Cigar', 20, { category: 'Cigars' })], 10, () => undefined, [31]],
    ['nor when it stands alone', [...dishes(10), cigar(20)], 10, page => separate(page, 1), [11, 20]],
    ['unless all lines are exempt', [cigar(20)], 10, () => undefined, [22]],
    ['a dish on the house bears no surcharge', dishes(50, 95), 10, page => adjust(page, 'discount', '100%', [1]), [55]],
    ['nor does a tip on a dish', dishes(50, 20), 10, page => (adjust(page, 'tip', '$5', [0]), separate(page, 1)), [60, 22]],
    ['a discount leaves wine out', [...dishes(80), wine(20)], 0, page => adjust(page, 'discount', '10%'), [92]],
    ['percentages build on each other', dishes(100), 0, page => (adjust(page, 'discount', '10%'), adjust(page, 'addlcharge', '10%')), [99]],
    ['marked lines alone are discounted', dishes(12, 8, 5), 0, page => adjust(page, 'discount', '10%', [0, 1]), [23]],
    [
      'plates after a discount are not free',
      dishes(20),
      0,
      page => (adjust(page, 'discount', '10%'), page.lines.plateCalc(redPlate, 3)),
      [30.15],
    ],
    ['a fixed discount stays behind', [...dishes(30), wine(20)], 0, page => (adjust(page, 'discount', '$5'), separate(page, 1)), [25, 20]],
    ['no discount pays money out', dishes(20), 0, page => adjust(page, 'discount', '$50'), [0]],
    ['nor do two together', dishes(20, 5), 0, page => (adjust(page, 'discount', '$15'), adjust(page, 'discount', '100%', [0])), [0]],
    [
      'nor the odd half cent of a share',
      dishes(10.05),
      0,
      page => (page.splitting.makeeven(2), adjust(page, 'discount', '$20')),
      [0, 5.03],
    ],
    ['a tip is no part of it', dishes(20), 0, page => adjust(page, 'tip', '$5'), [20]],
    ['an odd cent goes to no share', dishes(10), 0, page => page.splitting.makeeven(3), [3.33, 3.33, 3.33]],
    ['what is paid is set aside', dishes(50), 20, page => (payCash(page, 30), page.splitting.makeeven(2)), [15, 15, 30]],
    [
      'a share is split again with its own discount',
      dishes(120),
      0,
      page => (page.splitting.makeeven(2), adjust(page, 'discount', '$12'), payCash(page, 18), page.splitting.makeeven(3)),
      [10, 10, 10, 18, 60],
    ],
    [
      'a share is discounted on its own part',
      [...dishes(80), wine(20)],
      0,
      page => (page.splitting.makeeven(2), adjust(page, 'discount', '10%')),
      [46, 50],
    ],
    ['a line goes back', dishes(30, 15, 5), 10, page => (separate(page, 1, 2), page.splitting.itemback(0)), [49.5, 5.5]],
    [
      'Reset leaves the surcharge',
      dishes(30, 20),
      10,
      page => (page.lines.plateCalc(redPlate, 1), separate(page, 1), page.clearing.resetFunc()),
      [55],
    ],
  ])('%s', async (_, lines, surcharge, act, expected) => {
    const { page } = await open(lines, {}, surcharge);
    act(page);
    expect(totals(page)).toEqual(expected);
  });

  it('opens a paid sub-bill again when lines come back, the free ones too', async () => {
    const { page } = await open(dishes(30, 20, 0));
    separate(page, 1, 2);
    page.splitting.switchBill(0);
    payCash(page);
    page.splitting.switchBill(1);
    page.splitting.itemback(0);
    expect(page.sale.splitbill).toMatchObject([{ total: 50, paydone: false, item: { length: 3 } }]);
  });

  it('shares out the discount of a line that is cut, and keeps each unit with its option', async () => {
    const combo = { quantity: 2, sepKey: '1' };
    const { page } = await open([dish('Set', 12, combo), dish('Soup', 1, { ...combo, printSeparateItem: true }), dish('Tea', 4)]);
    adjust(page, 'discount', '10%', [0]);
    await page.splitting.runDivide(page.sale.bill.item[0]);
    separate(page, 2);
    expect(page.sale.splitbill.map(({ item }) => item.map(line => line.menuname).join())).toEqual(['Set,Soup,Tea', 'Set,Soup']);
    expect(totals(page)).toEqual([15.8, 11.8]);
  });
});

describe('lines of the counter', () => {
  it('takes no money before a price is set, and prices all units of the ordered line', async () => {
    const { page, person } = await open([fish(), ...dishes(5)]);
    await page.adjusting.toggleAdjust();
    payCash(page);
    expect([page.sale.showadjust, page.sale.bill.paid, person.toasts[0]]).toEqual([
      false,
      undefined,
      'Price required item included. Please set amount first.',
    ]);

    await page.splitting.runDivide(page.sale.bill.item[0]);
    separate(page, 1);
    const asked = page.lines.editTotalPrice(page.sale.bill.item[0]);
    await person.fill('10');
    await person.tap('Confirm');
    await asked;
    expect([page.sale.requirePrice, ...totals(page)]).toEqual([false, 16.5, 11.5]);
    expect(page.sale.docket.detail.item[0]).toMatchObject({ menuprice: 10, total: 23, totalWas: 3 });

    page.clearing.resetFunc();
    expect([page.sale.requirePrice, page.sale.total]).toEqual([true, 5]);
  });

  it('asks for the price of each dish, also when a guest has sent two under one key', async () => {
    const { page, person } = await open([fish(), { ...fish(), menukey: 'lobster', menuname: 'Lobster' }]);
    await Promise.all([page.lines.editTotalPrice(page.sale.bill.item[0]), person.fill('10').then(() => person.tap('Confirm'))]);
    expect([page.sale.requirePrice, page.sale.docket.detail.item[1].totalWas]).toEqual([true, undefined]);
  });

  it('counts the plates of a takeaway by itself, and leaves the handed-over docket alone', async () => {
    const { checkOut } = await tillOf({ POS_options: { autoCountPlates: true } });
    const docket = docketOf(
      [2, 1].map(quantity => dish('Roll', 0, { quantity, selectedPlate: redPlate })),
      { pickup: 'pickup' },
    );
    const page = checkOut(docket);
    expect(page.sale.docket.detail.item[2]).toMatchObject({ category: 'Plate Item', quantity: 3, total: 13.5 });
    expect([page.sale.total, page.lines.platePanelOpened, docket.detail.item.length]).toEqual([13.5, true, 2]);
  });

  it('takes the counts of the plate dialog', async () => {
    const { page, person } = await open(dishes(20));
    page.lines.plateCalc(redPlate, 1);
    await Promise.all([page.lines.addplate(), person.closeDialog({ plateitemList: [{ ...redPlate, count: 3 }] })]);
    expect(totals(page)).toEqual([33.5]);
  });

  it('adds an extra charge and takes it off again', async () => {
    const { page, person } = await open(dishes(20));
    const adding = page.lines.addAddlItem();
    await person.fill({ name: 'Corkage', price: '7.5' });
    await person.tap('Done');
    await adding;
    adjust(page, 'discount', '10%');
    expect([page.sale.total, page.sale.docket.detail.item.length]).toEqual([24.75, 2]);
    const removing = page.lines.removeAddlItem(page.sale.bill.item[1]);
    await person.tap('Confirm');
    await removing;
    expect([page.sale.total, page.sale.docket.detail.item.length]).toEqual([20, 1]);
  });
});

describe('cash', () => {
  it.each([
    [10.02, 10.05, { change: 0.05, rounding: -0.02 }, true],
    [10.03, 10.05, { rounding: 0.02 }, true],
    [64.07, 64.05, { rounding: -0.02 }, true],
    [64.07, 64.04, {}, false],
    [42.37, 50, { change: 7.65, rounding: -0.02 }, true],
    [-13.1, 20, { change: 20, rounding: 0 }, true],
  ])('of %d, paid with %d', async (price, received, entry, paydone) => {
    const { page } = await open(dishes(price));
    payCash(page, received);
    expect(page.sale.bill.paid).toEqual([{ type: 'Cash', received, payResponse: expect.anything(), tender: expect.anything(), ...entry }]);
    expect(page.sale.allpaid).toBe(paydone);
  });

  it('is booked in coins that exist when nothing was entered', async () => {
    const { page } = await open(dishes(17.01));
    payCash(page);
    expect(page.sale.bill).toMatchObject({ paydone: true, rounding: -0.01, paid: [{ received: 17, rounding: -0.01 }] });
  });

  it('keeps the change as a tip, told before or afterwards', async () => {
    const { page, person } = await open(dishes(42.37, 42.37));
    separate(page, 1);
    page.cashTaking.changetotip_paycash = true;
    payCash(page, 50);
    page.splitting.switchBill(0);
    payCash(page, 50);
    const asked = page.cashTaking.changeToTip(page.sale.bill.paid![0]);
    await person.tap('Confirm');
    await asked;
    const tipped = { paydone: true, rounding: -0.02, tiptotal: 7.65, paid: [{ received: 42.35 }, { received: 7.65, tip: true }] };
    expect(page.sale.splitbill).toMatchObject([tipped, tipped]);
  });

  it('takes a note for the first share as soon as the people are chosen, and divides once for a double tap', async () => {
    const { page, person } = await open(dishes(60));
    page.cashTaking.moneyclick(50);
    const dividing = page.splitting.divide();
    const { chosen } = (await person.dialog()).inputs as DividePage;
    for (const people of [2, 2]) chosen(people);
    page.cashTaking.moneyclick(20);
    await person.closeDialog();
    await dividing;
    expect([totals(page), page.cashTaking.cash]).toEqual([[30, 30], 20]);
  });

  it('gives change for what a later discount has made too much', async () => {
    const { page } = await open(dishes(49.9));
    payCash(page, 45);
    adjust(page, 'discount', '20%');
    const given = { total: 39.92, rounding: -0.02, paydone: true, paid: [{ received: 45, change: 5.1 }] };
    expect(page.sale.bill).toMatchObject(given);
    page.money.takeIn();
    expect(page.sale.bill).toMatchObject(given);
  });

  it('gives the cash discount back as change, once for a double tap', async () => {
    const { page } = await open(dishes(20), { POS_options: { cashDiscount: 5 } });
    page.cashTaking.paycash();
    page.cashTaking.paycash();
    expect(page.sale.bill).toMatchObject({ total: 19, paid: [{ received: 20, change: 1 }] });
  });

  it('takes the cash discount off what is paid in cash alone, however many notes that takes', async () => {
    const { page } = await open(dishes(100), { POS_options: { cashDiscount: 10 } });
    for (const { cash, total } of [
      { cash: 45, total: 95 },
      { cash: 9, total: 94 },
    ]) {
      payCash(page, cash);
      expect(page.sale.bill).toMatchObject({ total, paydone: false });
    }
    await page.refunding.cancelbillFunc(0);
    expect(page.sale.bill).toMatchObject({ total: 99, paidonbill: 9 });
    page.cashTaking.paycash();
    expect(page.sale.bill).toMatchObject({ total: 90, paydone: true, paid: [{ received: 9 }, { received: 90, change: 9 }] });
  });

  it.each<[string, (page: PayatshopPage) => unknown, number]>([
    ['notes, less the last', page => ([50, 20].forEach(note => page.cashTaking.moneyclick(note)), page.cashTaking.undo()), 50],
    ['digits from the right', page => ['1', '2', '3', '4', '00'].forEach(key => page.cashTaking.numberclick_res(key)), 1234],
    ['one point and two decimals', page => '.5.05'.split('').forEach(key => page.cashTaking.numberclick(key)), 0.5],
    ['no more than a till holds', page => '12345678'.split('').forEach(key => page.cashTaking.numberclick(key)), 999999.99],
  ])('is entered as %s', async (_, press, cash) => {
    const { page } = await open(dishes(20));
    press(page);
    expect(page.cashTaking.cash).toBe(cash);
  });

  it.each([
    { lockCashdrawer: false, times: [0, 1, 1] },
    { lockCashdrawer: true, times: [1, 1, 2] },
  ])('opens the drawer once the rest is covered, or for each payment where it is locked ($lockCashdrawer)', async ({ times, ...lock }) => {
    const { page } = await open(dishes(60), { ...lock, printer_setting: [printer({ receipt: true })] });
    const opened = vi.spyOn(page.till.printfunc, 'opencashdrawer').mockReturnValue();
    payCash(page, 50);
    const seen = [opened.mock.calls.length];
    for (const note of [5, 5, 5]) page.cashTaking.moneyclick(note);
    seen.push(opened.mock.calls.length);
    page.cashTaking.paycash();
    expect([...seen, opened.mock.calls.length]).toEqual(times);
  });

  it('opens a locked drawer by hand only with the code', async () => {
    const { page, person } = await open(dishes(60), { lockCashdrawer: true, printer_setting: [printer({ receipt: true })] });
    const opened = vi.spyOn(page.till.printfunc, 'opencashdrawer').mockReturnValue();

    await expect.poll(() => page.till.authdata.codes).toBeDefined();
    for (const code of ['4321', '1234']) {
      const asked = page.till.openCashdrawerFeature();
      await person.fill(code);
      await person.tap('Confirm');
      await asked;
    }
    expect([opened.mock.calls.length, person.toasts]).toEqual([1, ['Password for management is incorrect']]);
  });
});

it.each(['1.2.3', '-5', '12.345', '1e3'])('refuses %s as an amount, wherever it is typed', async text => {
  const { page, person } = await open([...dishes(20), fish()]);
  const before = page.sale.splitbill;
  for (const [ask, typed, button] of [
    [() => page.lines.editTotalPrice(page.sale.bill.item[1]), text, 'Confirm'],
    [() => page.lines.addAddlItem(), { price: text }, 'Done'],
    [() => page.till.setCardSurcharge(), text, 'Done'],
  ] as const) {
    const asked = ask();
    await person.fill(typed);
    await person.tap(button);
    await person.tap('Cancel');
    await asked;
  }
  expect([page.sale.splitbill, page.till.POS_options.cardSurcharge, person.toasts.length]).toEqual([before, undefined, 3]);

  page.sale.bill = page.sale.billcalctotal({ ...page.sale.bill, item: dishes(20) });
  payCash(page, text);
  page.adjusting.adjustrate = text;
  page.adjusting.applyadjust();
  expect([page.sale.bill.paid, page.sale.total, person.toasts.at(-1)]).toEqual([undefined, 20, 'Please enter numbers only']);
});

describe("the shop's settings", () => {
  it('remember a named adjustment once, beside what another till has saved', async () => {
    const { page, project } = await open(dishes(100));
    const theirs = { name: 'Staff', rate: 10, type: '%' };
    await project.db.update('list/cafe1', { discountList: [theirs] });
    for (const _ of [1, 2]) {
      page.adjusting.adjustname = 'Service';
      adjust(page, 'addlcharge', '5%');
    }
    const stored = async () => (await project.db.get<Shop>('list/cafe1'))?.discountList;
    await expect.poll(stored).toEqual([theirs, { name: 'Service', rate: -5, type: '%' }]);
    await expect.poll(() => page.adjusting.discountList.length).toBe(2);
    await page.adjusting.removeHistory(page.adjusting.discountList[0]);
    expect(await stored()).toMatchObject([{ name: 'Service' }]);
  });

  it('keep their card fee when the new one is refused', async () => {
    const { page, person, project } = await open(dishes(20), { POS_options: { cardSurcharge: 1.5 } });
    vi.spyOn(console, 'warn').mockReturnValue();
    project.refuse('write', 'list/cafe1');
    const asked = page.till.setCardSurcharge();
    await person.fill('2');
    await person.tap('Done');
    await asked;
    expect([page.till.POS_options.cardSurcharge, person.toasts]).toEqual([
      1.5,
      ['The setting was not saved. The server refused the change.'],
    ]);
  });
});

it('shows the bill to the customer until the page is left', async () => {
  const { checkOut, gv, project } = await tillOf();
  gv.viewbillmode = true;
  const page = checkOut(docketOf(dishes(20)));
  page.splitting.makeeven(2);
  const screen = () => project.db.get<CustomerScreenFeed>('list/cafe1/screen/customer');
  await expect.poll(screen).toMatchObject({ mode: 'bill', showbill: true, splitbill: [{ total: 10 }, { total: 10 }] });
  page.ionViewWillLeave();
  await expect.poll(screen).toMatchObject({ showbill: false });
});
