// A bill that is paid in part on the pay page, and whose order is then moved on the board, or placed from its entry.
import { describe, expect, it, vi } from 'vitest';
import { Held, pause } from '#platform';
import { docketOf, tableBillDocket } from '#pos/orders';
import { FreeTenders, SavedBills, UnplacedOrders } from '#pos/payment';
import { PrinterService } from '#printing';
import type { Bill, Order, PosOptions } from '#records';
import { findCell, layoutOf, newTable } from '#records/layout';
import { order } from '#testing';
import { cafeWith, openBoard } from './board/orderrecords/board.fixture';
import { bistro, openEntry } from './entry/addorder/entry.fixture';
import { adjust, openPage, payCash } from './payment/payatshop/pay.fixture';
import type { PayatshopPage } from './payment/payatshop/payatshop.page';

type Till = Awaited<ReturnType<typeof openBoard>>;

function tableOfTwoOrders(POS_options: PosOptions = {}) {
  const gridSet = layoutOf({ gridSet: [newTable(5), newTable(7), { ...newTable(20, 'Pickup'), ordertype: 'takeaway' }] });
  const orders = { 'order/a': order({ tableno: 5, orderno: '111111' }), 'order/b': order({ tableno: 5, orderno: '222222' }) };
  return cafeWith(orders, { gridSet, POS_options });
}

function checkOut({ docket, device }: Till, orderkeys: string[]) {
  return openPage(device, { dockets: [tableBillDocket(orderkeys.map(docket), new Date())] });
}

/** With what was saved and paid for it, and for the orders that belong on it. */
async function whenLoaded({ held, grouping }: PayatshopPage) {
  await expect.poll(() => held.has('b')).toBe(true);
  await grouping.load();
}

async function payTwoDollars(till: Till, orderkeys: string[]) {
  const page = checkOut(till, orderkeys);
  payCash(page, 2);
  await page.billing.followPayments();
  page.ngOnDestroy();
}

it.each([
  { where: 'the device', tempbilllocation: undefined, to: 7, byOther: false },
  { where: 'the server', tempbilllocation: 'server', to: 7, byOther: true },
  { where: 'another device', tempbilllocation: undefined, to: 7, byOther: true },
  { where: 'the server, to a takeaway table', tempbilllocation: 'server', to: 20, byOther: false },
] as const)('a part payment moves with its table from $where', async ({ tempbilllocation, to, byOther }) => {
  const project = await tableOfTwoOrders({ tempbilllocation });
  const till = await openBoard(project);
  await payTwoDollars(till, ['a', 'b']);
  const { board } = byOther ? await openBoard(project) : till;
  board.tables.settabledata(5);
  board.moving.moveTable();
  await board.moving.movetoTable(to, 5);
  await expect.poll(() => [5, to].map(table => findCell(till.board.floor.gridTables, table)?.count)).toEqual([0, 2]);
  const page = checkOut(till, ['a', 'b']);
  await expect.poll(() => page.sale.bill.paidonbill).toBe(2);
});

it('a part payment stays with its orders when another docket leaves', async () => {
  const till = await openBoard(await tableOfTwoOrders());
  await payTwoDollars(till, ['a']);
  await till.board.moving.setTable(till.docket('b'));
  await till.board.moving.movetoTable(7, 5);
  await expect.poll(() => ['a', 'b'].map(key => till.docket(key).detail.tableno)).toEqual([5, 7]);
  expect(await till.device.get(SavedBills).find('cafe1', 5)).toBeDefined();
});

describe('a docket that is paid alone', () => {
  const discount = (rate: '10%' | '$2') => async (till: Till) => {
    const page = checkOut(till, ['a', 'b']);
    adjust(page, 'discount', rate);
    await page.saving.saveTempBill();
    page.ngOnDestroy();
  };
  const together = ['a', 'b'];

  it.each<{ what: string; options?: PosOptions; work: (till: Till) => Promise<unknown>; is: string[] }>([
    { what: 'alone', work: () => Promise.resolve(), is: ['b'] },
    { what: "with its table's others once a part of all was paid", work: till => payTwoDollars(till, together), is: together },
    { what: "with its table's others that have a discount together", work: discount('$2'), is: together },
    { what: 'so when that is on the server', options: { tempbilllocation: 'server' }, work: discount('10%'), is: together },
    {
      what: "alone when its table's bill was only split",
      work: async till => {
        const page = checkOut(till, together);
        page.splitting.makeeven(2);
        await page.saving.saveTempBill();
        page.ngOnDestroy();
      },
      is: ['b'],
    },
    {
      what: 'alone when its guests have moved since',
      work: async till => {
        await payTwoDollars(till, together);
        await till.board.moving.setTable(till.docket('b'));
        await till.board.moving.movetoTable(7, 5);
        await expect.poll(() => till.docket('b').detail.tableno).toBe(7);
      },
      is: ['b'],
    },
  ])('is billed $what', async ({ options, work, is }) => {
    const till = await openBoard(await tableOfTwoOrders(options));
    await work(till);
    await till.board.payment.singlepay(till.docket('b'));
    const page = openPage(till.device);
    await whenLoaded(page);
    expect(page.sale.docket.orderkeyArr?.toSorted()).toEqual(is);
  });

  it('does not get off what another guest pays meanwhile at another till', async () => {
    const project = await tableOfTwoOrders();
    const [till, other] = [await openBoard(project), await openBoard(project)];
    const page = checkOut(till, ['b']);
    await whenLoaded(page);
    const { total } = page.sale;
    await payTwoDollars(other, together);
    await expect.poll(() => page.sale.paid).toBe(2);
    expect([page.sale.docket.orderkeyArr?.toSorted(), page.sale.total]).toEqual([together, 2 * total]);
  });

  it('does not wait on a bad line to hear what another guest has paid for them', async () => {
    const project = await tableOfTwoOrders();
    const [till, other] = [await openBoard(project), await openBoard(project)];
    await payTwoDollars(other, together);
    await expect.poll(() => till.device.get(FreeTenders).all).toHaveLength(1);
    vi.spyOn(till.device.db, 'currentList').mockReturnValue(new Promise(() => undefined));
    const page = checkOut(till, ['b']);
    await expect.poll(() => [page.sale.docket.orderkeyArr?.toSorted(), page.sale.paid]).toEqual([together, 2]);
  });

  it('does not get the whole of a discount that the table is given meanwhile at another till', async () => {
    const project = await tableOfTwoOrders({ tempbilllocation: 'server' });
    const [till, other] = [await openBoard(project), await openBoard(project)];
    const page = checkOut(till, ['b']);
    await whenLoaded(page);
    const { total } = page.sale;
    await discount('$2')(other);
    await expect.poll(() => page.sale.total).toBe(2 * total - 2);
  });

  describe('while the others are being read', () => {
    /** The till reads no order until `answer` is called. Another till does `work` for the whole table. */
    async function reading(work: (till: Till) => Promise<unknown>) {
      const project = await tableOfTwoOrders({ tempbilllocation: 'server' });
      const [till, other] = [await openBoard(project), await openBoard(project)];
      const page = checkOut(till, ['b']);
      await whenLoaded(page);
      await page.grouping.catchUp();
      payCash(page);
      let answer!: () => void;
      const answered = new Promise<void>(resolve => (answer = resolve));
      const { db } = till.device;
      const read = db.current.bind(db);
      const reads = vi.spyOn(db, 'current').mockImplementation(async path => {
        if (path.startsWith('order/')) await answered;
        return read(path);
      });
      await work(other);
      await expect.poll(() => reads.mock.calls.flat()).toContain('order/a');
      return { project, till, page, answer };
    }
    const payPart = (till: Till) => payTwoDollars(till, together);

    it.each([
      { what: 'another guest has just paid', work: payPart },
      { what: 'the table has just been given a discount', work: discount('$2') },
    ])('is completed with its own money alone, at its own price, when $what', async ({ work }) => {
      const { project, page, answer } = await reading(work);
      const { received } = page.sale.bill.paid![0];
      vi.spyOn(page.prepaidCharging, 'giftcardPay').mockImplementation(() => pause(100).then(() => true));
      const done = page.finishing.done();
      answer();
      await done;
      const [{ data }] = await project.db.list<Bill>({ collection: 'bill' });
      expect(data.data).toMatchObject([{ total: received, paid: [{ received }] }]);
    });

    it('can be left', async () => {
      const { till, page, answer } = await reading(payPart);
      page.ionViewWillLeave();
      answer();
      await pause(100);
      expect([page.held.has('orders of the money'), till.device.person.toasts]).toEqual([false, []]);
    });
  });
});

it.each([
  { kitchen: 'a display', settings: { KDS: true }, state: 2, connected: true },
  { kitchen: 'paper alone', settings: { POS_options: { skipprocess: true } }, state: 0, connected: true },
  {
    kitchen: 'a display, without a connection',
    settings: { KDS: true, addorder_option: { onetouch: true, useshortno: true } },
    state: 2,
    connected: false,
  },
])(
  'an order that "Checkout" prints for the kitchen is placed once it is paid, and not printed again: $kitchen',
  async ({ settings, state, connected }) => {
    const project = await bistro({ POSTYPE: 'prepay', printer_autokitchen: true, ...settings });
    const { page: entry, device, touch } = await openEntry(project, { pickup: 'pickup' });
    const print = vi.spyOn(device.get(PrinterService), 'printforkitchen').mockReturnValue();
    const orders = async () => (await project.db.list<Order>({ collection: 'order' })).map(({ data }) => data);
    await touch('burger');
    await device.db.setConnected(connected);
    await entry.placing.prepayNeworder();
    expect([print.mock.calls.length, await orders()]).toEqual([1, []]);

    const page = openPage(device);
    payCash(page);
    await page.finishing.button?.tap();
    await device.db.setConnected(true);
    await device.db.delivered();
    expect(await orders()).toMatchObject([{ orderinfo: { paid: 'paid', ordertotal: 16 }, detail: { state } }]);
    expect(print).toHaveBeenCalledTimes(1);
    // Its guest is called by it.
    if (!connected) expect((await orders())[0].orderinfo.shortno).toBeGreaterThan(500);
    expect(await project.db.list({ collection: 'bill' })).toMatchObject([{ data: { data: [{ paid: [{ received: 16 }] }] } }]);
  },
);

async function payPartThenPlace(refused = false) {
  const project = await bistro({ POSTYPE: 'prepay' });
  const { page: entry, device, person, touch } = await openEntry(project, { pickup: 'pickup' });
  await touch('burger');
  await entry.placing.prepayNeworder();
  const first = openPage(device);
  payCash(first, 10);
  await first.refunding.refundFunc(0, 4);
  await first.leaving.backbutton();
  if (refused) project.refuse('write', 'order');
  const showBoard = () => void device.get(UnplacedOrders).offer(new Held(), 'cafe1');
  const placing = entry.placing.checkout();
  showBoard();
  await placing;
  return { project, device, person, showBoard };
}

it('a part payment waits for the next checkout of its order when that is placed from its entry after all', async () => {
  const { project, device, person, showBoard } = await payPartThenPlace();
  showBoard();
  const [{ id, data }] = await project.db.list<Order>({ collection: 'order' });
  const again = openPage(device, { dockets: [tableBillDocket([docketOf(id, data)], new Date())] });
  await expect.poll(() => again.sale.paid).toBe(6);
  expect(person.alerts).toEqual([]);
});

it('a part payment is offered on the board again when its order is refused', async () => {
  const { person, showBoard } = await payPartThenPlace(true);
  showBoard();
  await expect.poll(() => person.alerts.at(-1)).toContain('$6.00 was paid for order');
});
