/*
 * Runs the board against a prepared project and a simulated device, and checks what reaches paper,
 * mail, the store and the screen. `boardWith` places one order as `order/a`, opens the board and
 * returns the handles that the tests use. A typical test starts an action that waits for a sheet
 * or prompt, answers it through `person`, and then compares toasts, alerts, printed text or the
 * stored record. Actions that wait for an answer must not be awaited before that answer is given,
 * or the test would hang.
 */
import { describe, expect, it, vi } from 'vitest';
import { BluetoothPort, UsbPort } from '#platform/printers';
import { PrinterService } from '#printing';
import type { Order, Shop } from '#records';
import { type DeviceOptions, line, listeningPrinter, order, type Prepared, printer, user } from '#testing';
import { cafeWith, openBoard } from '../board.fixture';

const PAY_PAGE = '/orderrecords/payatshop';
/**
 * Spread into the documents of a test, this gives the user record the developer flag, which the
 * developer's entries depend on.
 */
const developer = { 'user/sam': user({ shopkey: 'cafe1', developer: true }) };

/**
 * `documents` is spread after the placed order, so a test could replace `order/a` with its own.
 * `stored` reads from the project instead of the board's copy; the `!` just quiets the type, and a
 * missing record still comes back as `undefined`.
 */
async function boardWith(placed: Order, settings: Shop = {}, documents: Prepared = {}, options: DeviceOptions = {}) {
  const project = await cafeWith({ 'order/a': placed, ...documents }, settings);
  const opened = await openBoard(project, options);
  return { ...opened, project, stored: async (id = 'a') => (await project.db.get<Order>(`order/${id}`))! };
}

it('prints and mails the invoice of an online payment with all that was charged, and its refund', async () => {
  const paper = await listeningPrinter({ receipt: true });
  // The amounts add up to the charge: 12.34 for the item, 5.00 delivery, 1.23 as ten percent
  // surcharge on the item and 0.68 processing fee make 19.25.
  const orderinfo = { surcharge: 10, addProcessingFee: true, deliveryfee: 5, charged: { amount: 19.25, refunded: 2 } };
  const placed = order({ paid: 'app-paid', orderinfo, item: [line({ menuprice: 12.34, quantity: 1, total: 12.34 })] });
  const { board, docket, person, project } = await boardWith(placed, { printer_setting: [paper.record] });

  // Not awaited, since the promise stays open until the tap on the sheet below.
  void board.paper.appPaidInvoice(docket('a'));
  await person.tap('Print');
  // Printing goes on after the action has returned, so the output is polled. The `s` flag lets the
  // pattern run across the lines of the receipt, where the refund stands below the total.
  await expect
    .poll(() => paper.printed()[0])
    .toMatch(/Delivery fee.*\$5\.00.*\$1\.23.*\$0\.68.*\$19\.25.*APP-PAID\(Card\) Refunded.*2\.00/s);

  // The first address has to fail and the second to succeed. The spaces around the second show
  // that the input is trimmed.
  for (const [address, toast] of [
    ['nobody', 'The tax invoice was not sent. Check the address and the connection.'],
    [' kim@example.com ', 'Email has sent!'],
  ]) {
    // The promise is kept and awaited after the taps, because the toast comes at the end of the
    // whole flow.
    const offered = board.paper.appPaidInvoice(docket('a'));
    await person.tap('Email');
    await person.fill(address);
    await person.tap('Send');
    await offered;
    expect(person.toasts.at(-1)).toBe(toast);
  }
  // As JSON the mails are one line of text, so the pattern below needs no `s` flag.
  const mails = JSON.stringify(project.cloud.outbox.mails.list(project.id));
  // The mail has the refund above the total: 19.25 less 2.00 gives 17.25, and the card payment is
  // still listed in full.
  expect(mails).toMatch(/kim@example\.com.*Delivery fee.*1\.23.*Refund Amount.*2\.00.*17\.25.*Card paid.*19\.25/);
  // The label that the paper shows must not get into the mail, where the payment is called Card.
  expect(mails).not.toContain('APP-PAID');
});

it('prints the bill of an order that was paid at the counter, part by part, and without one the order', async () => {
  const paper = await listeningPrinter({ receipt: true });
  const item = [line({ menuprice: 20, quantity: 1, total: 20 })];
  // Both parts take ten percent off 20, which is 2. The Member part still has a total of 17
  // instead of 18, so the test notices if a total is worked out again instead of taken from the
  // bill.
  const part = (name: string, total: number) => ({
    item,
    subtotal: 20,
    total,
    adjusttotal: [{ title: 'discount', name, rate: 10, type: '%', amount: -2 }],
    paid: [{ type: 'Cash', received: total }],
  });
  const bill = { shopkey: 'cafe1', orderkeyArr: ['a'], ordernoArr: ['301'], data: [part('Regular', 18), part('Member', 17)] };
  const placed = order({ paid: 'paid', item, orderinfo: { surcharge: 10, billKey: 'b' } });
  const { board, docket, project } = await boardWith(placed, { printer_setting: [paper.record] }, { 'bill/b': bill });
  await board.paper.printdocket(docket('a'));
  // Both receipts must have arrived before they are compared, since the print is not awaited by
  // the action.
  await expect.poll(() => paper.printed()).toHaveLength(2);
  expect(paper.printed()).toEqual([
    expect.stringMatching(/ - 01.*#301.*Regular 10%.*18\.00.*Cash.*18\.00/s),
    expect.stringMatching(/ - 02.*#301.*Member 10%.*17\.00.*Cash.*17\.00/s),
  ]);
  // With the bill gone, the order is still marked as paid but has to print from its own data. Ten
  // percent surcharge on 20 is 2.00, so the third receipt ends at 22.00.
  await project.db.delete('bill/b');
  await board.paper.printdocket(docket('a'));
  await expect.poll(() => paper.printed()[2]).toMatch(/Surcharge 10%.*\$2\.00.*\$22\.00/s);
});

// The network printer works on both devices. The cable needs a USB port, and the Bluetooth printer
// is expected on Android but not on the web.
it.each([
  { platform: 'web', hasUsb: true, usable: ['Network', 'Cable'] },
  { platform: 'android', hasUsb: false, usable: ['Network', 'Wireless'] },
])('offers a reprint on the printers that the device can drive: $usable', async ({ platform, hasUsb, usable }) => {
  const printer_setting = [
    printer({ name: 'Network' }),
    printer({ name: 'Wireless', type: 'Bluetooth' }),
    printer({ name: 'Cable', type: 'Usb' }),
  ];
  // The two ports are replaced by plain values, so the outcome does not depend on the machine that
  // runs the test.
  const providers = [
    { provide: UsbPort, useValue: { isPresent: hasUsb } },
    { provide: BluetoothPort, useValue: { platform } },
  ];
  const { board, docket, person } = await boardWith(order(), { printer_setting }, {}, { providers });
  void board.paper.controlPrint_longpress(docket('a'));
  // Cancel closes the sheet without a print; what was on it has been recorded by then.
  await person.tap('Cancel');
  // Disabled printers are left out, and so is Cancel, which is recognised by its role.
  expect(person.saw('sheet')[0].buttons.flatMap(({ text, disabled, role }) => (disabled || role ? [] : text))).toEqual(usable);
});

// In both rows the order starts as 'payrequested'. The charge decides whether the kitchen gets a
// docket and whether the stored mark moves on to 'app-paid'.
it.each([
  { why: 'once its card is charged', charges: true, dockets: 1, paid: 'app-paid', toasts: [] },
  {
    why: 'not at all while the card cannot be charged',
    charges: false,
    dockets: 0,
    paid: 'payrequested',
    toasts: [/confirm this order first/],
  },
])('prints an order for the kitchen that nobody has confirmed yet $why', async ({ charges, dockets, paid, toasts }) => {
  // The payment intent has the same id as the order, and its card is one that can be charged.
  const card = { 'server/payments/intents/a': { card: { type: 'scheme', token: 'good', lastFour: '1111' } } };
  const { board, docket, project, device, person, stored } = await boardWith(order({ paid: 'payrequested' }), {}, card);
  // Set before the print is tried, so the confirmation is refused in the second row and the order
  // stays unpaid.
  if (!charges) project.misbehave('function', 'payconfirm', { outcome: 'refuse' });
  // The spy replaces the kitchen print, so calls can be counted without a printer being set up.
  const print = vi.spyOn(device.get(PrinterService), 'printforkitchen').mockReturnValue();
  await board.paper.controlPrint(docket('a'));
  // Count and stored mark are compared together: a docket without a charge, or a charge without a
  // docket, fails the test.
  expect([print.mock.calls.length, (await stored()).orderinfo.paid]).toEqual([dockets, paid]);
  expect(person.toasts).toEqual(toasts.map(toast => expect.stringMatching(toast)));
});

describe('the payment mark', () => {
  it('opens no new bill in a shop without the till, nor for an order that the server does not have', async () => {
    const { board, docket, person, device } = await boardWith(order(), { POSTYPE: 'basic' });
    // Can be awaited directly, since this path ends in a toast that needs no answer.
    await board.payment.singlepay(docket('a'));
    await device.db.setConnected(false);
    // The copy is marked as pending while the connection is off. The shop is still of type
    // 'basic', so the alert also shows that the server is checked before the type.
    void board.payment.singlepay({ ...docket('a'), pending: true });
    await person.tap('OK');
    expect([...person.toasts, ...person.alerts]).toEqual(['POS features are locked.', expect.stringContaining('Can not process yet.')]);
    // Neither attempt may have led to the pay page.
    expect(device.navigation.visited).toEqual([]);
  });

  it("opens the shop's own bill of a paid order, and says when there is none", async () => {
    const listed = { shopkey: 'cafe1', orderkeyArr: ['x', 'a'] };
    // Bills 0 and 2 both list order a in this shop, and bill 1 lists a and b but belongs to
    // another shop.
    const bills = { 'bill/0': listed, 'bill/1': { shopkey: 'other', orderkeyArr: ['a', 'b'] }, 'bill/2': listed };
    const { board, docket, person, device } = await boardWith(order({ paid: 'paid', orderinfo: { billKey: '2' } }), {}, bills);
    // Order b is found just in the other shop's bill, so the search has to come back empty.
    void board.payment.showpaydata({ ...docket('a'), orderkey: 'b' });
    await person.tap('Ok');
    expect(person.alerts).toEqual(['No record found']);
    await board.payment.showpaydata(docket('a'));
    // Bill 0 also matches, but the `billKey` of the order names 2, and that one has to be opened.
    expect([device.gv.billid, device.navigation.visited]).toEqual(['2', [PAY_PAGE]]);
  });
});

describe('"Mark as paid"', () => {
  // The same mark is put on orders in three states. Just the one in state 0 gives up table 7,
  // which moves to `tablenowas`.
  it.each([
    { why: 'releases a served order', state: 0, detail: { state: 0, processdone: true, tableno: null, tablenowas: 7 } },
    { why: 'leaves one that is being cooked at its table', state: 2, detail: { state: 2, tableno: 7 } },
    { why: 'leaves a cancelled one cancelled', state: -1, detail: { state: -1, tableno: 7 } },
  ] as const)('$why', async ({ state, detail }) => {
    const { board, docket, person, stored } = await boardWith(order({ paid: 'pay-failed', state, tableno: 7 }));
    // Both run side by side, as the mark waits for the sheet and the tap answers it.
    await Promise.all([board.payment.markAsPaid(docket('a')), person.tap('Mark as paid')]);
    expect(await stored()).toMatchObject({ orderinfo: { paid: 'paid' }, detail });
  });

  it('does not overwrite a payment that came while the sheet was open', async () => {
    const { board, docket, person, stored, project } = await boardWith(order({ paid: 'pay-failed' }));
    // The docket is handed over here while it is still 'pay-failed', and the sheet stays open
    // during the update below.
    const marking = board.payment.markAsPaid(docket('a'));
    await project.db.update('order/a', { 'orderinfo.paid': 'app-paid' });
    await Promise.all([marking, person.tap('Mark as paid')]);
    // The online payment keeps its mark, and staff learn why theirs was not stored.
    expect([(await stored()).orderinfo.paid, person.toasts]).toEqual(['app-paid', ['This order has already been paid.']]);
  });

  it('says so when it is refused', async () => {
    const { board, docket, person, project } = await boardWith(order({ paid: 'pay-failed' }));
    const marking = board.payment.markAsPaid(docket('a'));
    // The order passes to another shop while the sheet is open, so the write that follows is
    // turned down.
    await project.db.update('order/a', { 'detail.shopkey': 'other' });
    await Promise.all([marking, person.tap('Mark as paid')]);
    expect(person.toasts).toEqual([expect.stringContaining('The order was not marked as paid.')]);
  });
});

describe("a developer's tools", () => {
  it("copy a docket's payment to the others of its bill", async () => {
    // The first key has no record. It stands before the others to show that a missing docket does
    // not stop the rest.
    const orderinfo = { groupbill: 3, orderkeyArr: ['gone', 'a', 'b'] };
    const source = order({ paid: 'paid', state: 0, orderinfo, detail: { processdone: true, tablenowas: 7 } });
    const { board, person, stored } = await boardWith(source, {}, { ...developer, 'order/b': order({ state: 2, tableno: 7 }) });
    const repair = (await board.developers.tools()).markAsPaidDatas();
    await person.fill('a');
    await Promise.all([repair, person.tap('Mark as paid All Group Dockets')]);
    // Docket b came from state 2 at table 7. It takes over the finished state and `tablenowas`
    // from the source, and its `tableno` is cleared.
    expect(await stored('b')).toMatchObject({
      orderinfo: { ...orderinfo, paid: 'paid' },
      detail: { state: 0, tableno: null, tablenowas: 7 },
    });
    // The repair may not create a record for the missing key.
    expect(await stored('gone')).toBeUndefined();
  });

  it("list an order with its customer's texts as they were typed", async () => {
    const { board, docket, person } = await boardWith(order({ orderinfo: { comment: '<b>hot</b>' } }), {}, developer);
    await Promise.all([(await board.developers.tools()).getdocketinfo(docket('a')), person.tap('Copy Orderkey')]);
    // The `detail` section comes first because keys are sorted. The tags in the comment must
    // appear as text, not as bold type.
    expect(person.alerts[0]).toMatch(/^#\d+\ndetail\n.*item: length 1\n.*comment: <b>hot<\/b>/s);
    expect(person.toasts).toEqual(['Copied on clipboard.']);
  });
});

it('reaches the customer in each way', async () => {
  const { board, person, device } = await boardWith(order());
  // The sheet is opened once for each way, and each round is answered while the call is waiting.
  for (const way of ['Call', 'SMS', 'Send Email', 'Copy Number'])
    await Promise.all([board.contacts.contactToCustomer('Kim', '+61 412 345 678', 'kim-o@example.com?bcc=x'), person.tap(way)]);
  expect(person.saw('sheet')[0].header).toBe('Kim | +61 412 345 678 | kim-o@example.com?bcc=x');
  // Spaces are dropped from the number. In the address the question mark and equals sign are
  // encoded, so they stay part of the address and do not begin mail parameters.
  expect(device.shell.journal.of('opened')).toEqual(['tel:+61412345678', 'sms:+61412345678', 'mailto:kim-o@example.com%3Fbcc%3Dx']);
  expect(person.toasts).toEqual(['Contact. 61412345678 has been copied.']);
});
