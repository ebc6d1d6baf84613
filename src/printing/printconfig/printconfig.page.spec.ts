/*
 * Drives the printer settings page against a pretended project, device and printers, with a
 * scripted person who taps, fills and ticks in its dialogs. `open` seeds the shop, signs in its
 * owner and returns the page together with what the tests look at: the stored records, toasts,
 * closings and sent bytes. Many actions are started without awaiting them, because they end only
 * after the person has answered. The checks then read the working list or, after `save`, the
 * stored shop.
 */
import { describe, expect, it } from 'vitest';
import { AuthDataService, deviceKeys } from '#app';
import { DeviceStorage } from '#platform';
import { BluetoothPort, PretendedBluetooth, PretendedUsb, UsbPort } from '#platform/printers';
import type { PrinterSetting, Shop } from '#records';
import { deviceOn, listeningPrinter, menuItem, printer, projectWith, shop, user } from '#testing';
import { BluetoothPickerPage } from '../bluetooth-picker/bluetooth-picker.page';
import { hex, paperOf } from '../printing.fixture';
import { settingsOf, testPrintsOf } from './printer-records';
import { PrintconfigPage } from './printconfig.page';

/**
 * The pretended printer that the picker lists as 'CB-80 Printer' has this address.
 */
const ADDRESS = '66:22:4A:10:C3:01';

/** The owner of a shop with these printers opens the page as the settings do, or by its route. */
async function open(printers: PrinterSetting[] = [], { byRoute = false, readable = true } = {}) {
  // The shop itself has only the category Food, while an opener passes three. By its route the
  // page gets no more than Food.
  const project = await projectWith({
    'list/cafe1': shop({ printer_setting: printers, members: ['olivia'], newOrderedCate: [{ name: 'Food', slug: 'food' }] }),
    'list/cafe1/private/roles': { olivia: 'owner' },
    'user/olivia': user({ shopkey: 'cafe1' }),
  });
  // Bluetooth and USB write into the same list, so a test sees the bytes in order whichever port
  // took them.
  const sent: Uint8Array[] = [];
  const central = new PretendedBluetooth('android', bytes => sent.push(bytes));
  const usb = new PretendedUsb(bytes => sent.push(bytes));
  const providers = [
    { provide: BluetoothPort, useValue: central },
    { provide: UsbPort, useValue: usb },
  ];
  const device = await deviceOn(project, { uid: 'olivia', providers });
  // `save` returns early for a user without a shop, so the user has to be known before the page is
  // used.
  await device.get(AuthDataService).inituser();
  await device.get(AuthDataService).knownUser();
  // Comes after the sign-in and before `ngOnInit`, so that it is the page's own reading of the
  // shop that fails.
  if (!readable) project.refuse('read', 'list/cafe1');
  const page = device.make(PrintconfigPage, byRoute ? {} : { printers, allCategory: ['Food', 'Drinks', 'Cake'] });
  page.ngOnInit();
  const { person } = device;
  return {
    project,
    device,
    page,
    person,
    central,
    usb,
    sent,
    // Reads the shop from the project again, so it shows what was really written and not the
    // page's working list.
    stored: async () => (await project.db.get<Shop>('list/cafe1'))?.printer_setting,
    async enter(fields: Record<string, string>, button = 'Done') {
      await person.fill(fields);
      await person.tap(button);
    },
  };
}

/**
 * `optiontitleprint` and `bothnameprint` are not among these, since their first values depend on
 * the transport: the network and the USB test each state their own.
 */
const OFF = [
  'receipt',
  'docket',
  'partialcut',
  'namecontact',
  'showapppaid',
  'noUpdateMsg',
  'printCooktime',
  'printOnlyTakeaway',
  'printOnlyCustomer',
];
/** Of printers that were added here. */
const key: unknown = expect.any(String);
/**
 * The first width is the number 48; one that is typed in later is stored as text.
 */
const AT_CREATION = { key, ...Object.fromEntries(OFF.map(field => [field, false])), maxlength: 48, largefont: true, categoryprint: true };

describe('adding a printer', () => {
  it('beeps a network printer at once, and stores it on "Save"', async () => {
    const { page, person, enter, stored } = await open();
    const bar = await listeningPrinter();
    // Awaiting this would block the test: it ends only after the taps below.
    void page.addPrinter();
    await person.tap('Wifi / LAN');
    await enter({ name: 'Bar', ip: bar.record.ip });
    // The bytes arrive while the stored list is still empty, so adding alone writes nothing to the
    // shop.
    await expect.poll(() => bar.jobs.map(({ bytes }) => hex(bytes))).toEqual(['1B 40 1B 42 02 02']);
    expect(await stored()).toEqual([]);

    await page.save();
    const printers = [{ ...AT_CREATION, name: 'Bar', type: 'Tcp/Ip', ip: bar.record.ip, optiontitleprint: true }];
    expect(await stored()).toStrictEqual(printers);
    // The opener receives the same list that was stored, as the data of the closing.
    expect([person.toasts, person.closings]).toEqual([['Added.', 'Saved!'], [{ data: { printers } }]]);
  });

  it('does not call a list saved that only waits for a connection', async () => {
    const { page, person, device } = await open();
    // Without a connection the write only waits in the queue, so the toast must not read 'Saved!'.
    await device.db.setConnected(false);
    await page.save();
    expect(person.toasts).toEqual([expect.stringContaining('will be sent when the connection is back')]);
  });

  // The first 'Done' has both fields empty and leads back to the choice of transport. The second
  // has a name but no address and ends the adding, which `await adding` proves. Each gives the
  // same toast, hence two.
  it('starts over when both fields are empty, and stops when one is', async () => {
    const { page, person, enter } = await open();
    const adding = page.addPrinter();
    await person.tap('Wifi / LAN');
    await person.tap('Done');
    await person.tap('Wifi / LAN');
    await enter({ name: 'Bar' });
    await adding;
    expect([page.printers, person.toasts]).toEqual([[], Array(2).fill('Please fill in both field.')]);
  });

  it('takes the USB printer from the chooser, and none when that is cancelled', async () => {
    const { page, person, enter, usb, sent } = await open();
    // The loop assigns to `usb.choosing` itself: the chooser is cancelled in the first round and
    // succeeds in the second. One printer in the list at the end means that the cancelled round
    // added none.
    for (usb.choosing of ['cancel', 'succeed'] as const) {
      void page.addPrinter();
      await person.tap('Wifi / LAN');
      await enter({ name: 'Till', ip: 'usb' });
    }
    // The typed address 'usb' decides the transport even though 'Wifi / LAN' was tapped, and it is
    // stored as 'USB' with the ids of the chosen device.
    const link = { name: 'Till', type: 'Usb', ip: 'USB', ...usb.device };
    expect(page.printers).toEqual([{ ...AT_CREATION, ...link, optiontitleprint: false, bothnameprint: false }]);
    await expect.poll(() => sent.map(paperOf)).toEqual([['beep']]);
  });

  // The first id can be linked, and the link supplies the `characteristic`. The second cannot, so
  // neither a printer nor the toast 'Added.' may appear.
  it.each([
    { id: ADDRESS, added: [{ name: 'CB-80', type: 'Bluetooth', ip: ADDRESS, characteristic: '2af1' }], toasts: ['Added.'] },
    { id: '1-2-3-4-5', added: [], toasts: [] },
  ])('adds the Bluetooth printer $id only when it is linked', async ({ id, added, toasts }) => {
    const { page, person } = await open();
    void page.addPrinter();
    await person.tap('Bluetooth');
    // Stands in for the picker: its dialog is closed with the chosen device, as if the person had
    // picked it there.
    await person.closeDialog({ id, name: 'CB-80' }, 'confirm');
    await person.tap('Done');
    expect(page.printers).toMatchObject(added);
    expect(person.toasts).toEqual(toasts);
  });

  it('the picker lists supplied printers first, and leaves no link behind', async () => {
    const { device, central, sent } = await open();
    const picker = device.make(BluetoothPickerPage);
    const names = () => picker.devices.map(({ name }) => name);
    // Each device is announced twice, yet the picker must list it once.
    central.devices = [...central.devices, ...central.devices];
    picker.ngOnInit();
    expect(names()).toEqual(['CB-80 Printer']);
    picker.viewAll();
    expect(names()).toEqual(['CB-80 Printer', 'Label Printer']);

    // Goes through the list backwards, so the 'CB-80 Printer' comes last. Both printers receive
    // bytes, but only the link of the last one is left, until `cancel` ends that too.
    for (const listed of picker.devices.toReversed()) await picker.selectDevice(listed);
    expect([...central.links.keys()]).toEqual([ADDRESS]);
    await expect.poll(() => sent.map(hex)).toEqual(['1B 40', '1B 40']);
    picker.cancel();
    expect(central.links.size).toBe(0);
  });
});

// The copy gets a key of its own, while the original takes its name as key because it had none.
// `toStrictEqual` also refuses fields that are present but undefined, so the USB ids have to be
// gone from the copy altogether.
it('moves a copy to another transport and leaves the original as it is', async () => {
  const onCable = printer({ type: 'Usb', ip: 'USB', vendorId: 1, productId: 2, serialNumber: 's', docket: true });
  const { page, person, enter } = await open([onCable]);
  void page.editPrinter(page.printers[0], 0);
  await person.tap('Copy Printer');
  void page.editPrinter(page.printers[1], 1);
  await person.tap('Edit Printer Info');
  // The empty name is refused and the form comes back with the address kept, so the next round
  // fills in only the name.
  await enter({ name: '', ip: ADDRESS });
  await enter({ name: 'Patio' });
  expect(page.printers).toStrictEqual([
    { ...onCable, key: 'Kitchen' },
    { key, name: 'Patio', type: 'Bluetooth', ip: ADDRESS, docket: true },
  ]);
});

it('keeps a Bluetooth link when another printer is removed, and ends it with its own', async () => {
  const { page, person, central } = await open([printer(), printer({ type: 'Bluetooth', ip: ADDRESS })]);
  await page.bluetoothInit(1);
  // The first round removes the network printer and the link stays. The Bluetooth printer then
  // moves up to position 0, and the second round removes it together with its link.
  for (const linked of [true, false]) {
    await Promise.all([page.removePrinter(0), person.tap('Remove')]);
    expect([page.bluetoothService.isLinked(ADDRESS), central.links.has(ADDRESS)]).toEqual([linked, linked]);
  }
});

// At first Kitchen leaves off Drinks and Bar leaves off Food. With only Cake ticked for Kitchen,
// Food is printed nowhere. Without Bar, Drinks would be lost as well, and the question names just
// that one. Once the last printer goes, no category is named.
it('names what nothing prints once a printer is gone, or leaves it off', async () => {
  const kitchen = printer({ name: 'Kitchen', docket: true, exceptPrintCategory: ['Drinks'] });
  const { page, person } = await open([kitchen, printer({ name: 'Bar', docket: true, exceptPrintCategory: ['Food'] })]);
  void page.opencategorylist(0);
  await person.tick('Cake');
  await person.tap('Ok');
  await Promise.all([page.removePrinter(1), person.tap('Remove')]);
  await Promise.all([page.removePrinter(0), person.tap('Remove')]);
  // The first alert is the category dialog itself, so the two questions about removing start at 1.
  expect([person.toasts, person.alerts.slice(1)]).toEqual([
    ['Category updated! Nothing prints Food any more.'],
    [expect.stringContaining('Nothing would print Drinks any more.'), expect.not.stringContaining('Nothing')],
  ]);
});

it('leaves in the list what another tablet has set up meanwhile, and lists a renamed printer once', async () => {
  const { page, project, device, stored } = await open([printer(), printer({ name: 'Bar' })]);
  // The other tablet has renamed the printer to 'Hot' but kept its key, and by that key it is
  // matched with the 'Kitchen' of this page.
  const kitchen = printer({ key: 'Kitchen', name: 'Hot', docket: true, exceptPrintCategory: ['Cake'] });
  await project.db.update('list/cafe1', { printer_setting: [kitchen, printer({ name: 'Bar' }), printer({ name: 'Patio' })] });
  // Waits until the change has reached this device, so that `save` has something newer to merge
  // with.
  await expect.poll(() => device.db.cached('list/cafe1')).toMatchObject({ printer_setting: [{}, {}, { name: 'Patio' }] });
  page.printers[0].receipt = true;
  page.printers[1].largefont = true;
  await page.save();
  const others = [printer({ key: 'Bar', name: 'Bar', largefont: true }), printer({ key: 'Patio', name: 'Patio' })];
  // The first record holds the changes of both sides: name, docket and categories from the other
  // tablet, `receipt` from this page.
  expect(await stored()).toEqual([{ ...kitchen, receipt: true }, ...others]);
});

it('takes a new name along wherever an item leaves that printer off, and as the choice of this device', async () => {
  const { page, project, device } = await open([printer({ name: 'Kitchen', docket: true }), printer({ name: 'Bar' })]);
  const options = [{ name: 'Size', items: [{ name: 'Jug', exp_print: 'Kitchen' }] }];
  // The item writes 'kitchen' in small letters, so the match must ignore case. 'Bar' was not
  // renamed and has to stay.
  await project.db.set('list/cafe1/menu/beer', menuItem({ exp_print: 'kitchen,Bar', options }));
  page.setDocketPrinter(page.printers[0]);
  page.printers[0].name = 'Hot Line';
  await page.save();
  expect(await project.db.get('list/cafe1/menu/beer')).toMatchObject({
    exp_print: 'Hot Line,Bar',
    options: [{ items: [{ exp_print: 'Hot Line' }] }],
  });
  await expect.poll(() => device.gv.docketPrintSelected).toBe('Hot Line');
});

// A single opening serves all four rounds, since each refused length brings the form back. '29',
// '71' and an empty text leave the width at 48, but the last message is stored all the same. '30'
// is just within the range, and 'yep' does not count as a yes.
it('refuses line lengths beyond 30 to 70 and asks again', async () => {
  const { page, person, enter } = await open([printer({ receipt: true, maxlength: 48 })]);
  void page.openprintsetting(0);
  for (const maxlength of ['29', '71', '']) await enter({ lastmsg: 'Bye', maxlength }, 'Ok');
  expect(page.printers[0]).toMatchObject({ lastmsg: 'Bye', maxlength: 48 });
  await enter({ maxlength: '30', printclerk: 'YES', showPriceSimple: 'yep' }, 'Ok');
  expect(page.printers[0]).toMatchObject({ lastmsg: 'Bye', maxlength: '30', printclerk: 'y', showPriceSimple: null, codepage: null });
  expect(person.toasts).toEqual([...Array(3).fill('Please check your Max length value (30~70)'), 'Updated']);
});

// A tick sets the whole choice: with only 'Print Pax' ticked, the large font that was on before is
// switched off. With only Drinks ticked, Food and Cake become the categories left off.
it('stores what is ticked as docket options, and what is not as categories left off', async () => {
  const { page, person } = await open([printer({ docket: true, largefont: true })]);
  void page.openprintsetting(0);
  await person.tap('Docket');
  await person.tick('Print Pax');
  await person.tap('Ok');
  void page.opencategorylist(0);
  await person.tick('Drinks');
  await person.tap('Ok');
  expect(page.printers[0]).toMatchObject({
    largefont: false,
    printPax: true,
    shortnoTopside: false,
    exceptPrintCategory: ['Food', 'Cake'],
  });
});

it('gives a kitchen printer Chinese letters and a narrow roll, and leaves an older record without a width as it is', async () => {
  const { page, person, enter } = await open([printer({ docket: true, printPax: true })]);
  const enterPaper = async (fields: Record<string, string>) => {
    void page.openprintsetting(0);
    await person.tap('Letters & Width');
    await enter(fields, 'Ok');
  };
  // No width is typed, and the empty one is accepted and stored as ''.
  await enterPaper({ codepage: 'cp936' });
  expect(page.printers[0]).toMatchObject({ codepage: 'cp936', maxlength: '', printPax: true });
  await enterPaper({ maxlength: '29' });
  // The refused '29' keeps the same form open, so the second width is entered without opening the
  // settings again.
  await enter({ maxlength: '32' }, 'Ok');
  expect(page.printers[0]).toMatchObject({ codepage: 'cp936', maxlength: '32' });
  expect(person.toasts).toEqual(['Updated!', 'Please check your Max length value (30~70)', 'Updated!']);
});

// The QR setting needs both the order codes and the receipt job: the last row has codes but no
// receipt and is not offered it. The second and third rows differ in nothing but `codes`, which
// changes the docket entry as well.
it.each([
  { jobs: 'receipt', codes: true, settings: 'Receipt,QR_Code', tests: 'Receipt' },
  { jobs: 'receipt docket sticker', codes: false, settings: 'Receipt,Docket & Sticker,Letters & Width', tests: 'Receipt,Docket,Sticker' },
  { jobs: 'receipt docket sticker', codes: true, settings: 'Receipt,Docket,Letters & Width,QR_Code', tests: 'Receipt,Docket,Sticker' },
  { jobs: 'receipt sticker', codes: false, settings: 'Receipt,Sticker,Letters & Width', tests: 'Receipt,Sticker' },
  { jobs: 'docket sticker', codes: true, settings: 'Docket,Letters & Width', tests: 'docket,Sticker' },
])('offers $settings and $tests for $jobs', ({ jobs, codes, ...offered }) => {
  // 'receipt sticker' becomes a record with `receipt` and `sticker` set to true.
  const record = printer(Object.fromEntries(jobs.split(' ').map(job => [job, true])));
  const texts = (entries: { text: string }[]) => entries.map(({ text }) => text).join();
  expect({ settings: texts(settingsOf(record, codes)), tests: texts(testPrintsOf(record)) }).toEqual(offered);
});

it('prints its samples by the record as it stands, saved or not', async () => {
  const roll = await listeningPrinter({ partialcut: true, receipt: true });
  const { page } = await open([roll.record]);
  // Changed in the working list only and never saved, yet the samples must use it.
  page.printers[0].maxlength = '42';
  await page.printtest(0);
  await page.testdocket(0);
  await page.teststicker(0);

  await expect.poll(() => roll.jobs.length).toBe(3);
  const [receipt, docket, sticker] = roll.jobs.map(({ bytes }) => paperOf(bytes));
  // 'Subtotal' has 8 letters and '$45.00' has 6, so 28 spaces fill the line to exactly 42.
  expect(roll.printed()[0]).toContain(`Subtotal${' '.repeat(28)}$45.00`);
  // The included tax is one eleventh of the total: 45.00 / 11 = 4.09. The receipt is cut through,
  // although `partialcut` is on for the docket and the sticker.
  expect(receipt).toEqual(expect.arrayContaining(['|   Size - Normal … ', '_42', 'b|*GST included … $4.09', 'cut']));
  expect(docket).toEqual(expect.arrayContaining(['beep', '12|2 x Fried Chicken Noodle', '12|  > Normal', 'partial cut']));
  expect(sticker).toEqual(expect.arrayContaining(['cbr22|  FLAT WHITE  ', 'partial cut']));
});

it("keeps the device's choice at once, and closes without a question", async () => {
  const { page, person, device } = await open([printer({ receipt: true })]);
  page.setReceiptPrinter(page.printers[0]);
  // The printer has no docket job, so the tap must leave the docket choice at null.
  page.setDocketPrinter(page.printers[0]);
  await page.close();
  const storage = device.get(DeviceStorage);
  expect([await storage.get(deviceKeys.receiptPrintSelected), await storage.get(deviceKeys.docketPrintSelected)]).toEqual([
    'Kitchen',
    null,
  ]);
  // The choice of the device is no part of the list, so closing finds no change to ask about.
  expect([person.alerts, person.closings]).toEqual([[], [{}]]);
});

it('stays open and says so when "Save" is refused, and asks before the changes are lost', async () => {
  const { page, person, project, stored } = await open([printer()]);
  page.printers[0].docket = true;
  project.refuse('write', 'list/cafe1');
  await page.save();
  // The page has to stay open here with its change intact, or the two attempts to close below
  // would have nothing to ask about.
  expect(person.saw('toast')).toMatchObject([{ color: 'danger' }]);
  expect(await stored()).toEqual([printer()]);

  await Promise.all([page.close(), person.tap('Cancel')]);
  expect(person.closings).toEqual([]);
  await Promise.all([page.close(), person.tap('Leave')]);
  expect(person.closings).toEqual([{}]);
});

it.each([true, false])("by its route it never saves an empty list over the shop's (readable: %s)", async readable => {
  const { page, project } = await open([printer()], { byRoute: true, readable });
  // Called while the page may still be loading; in that state `save` has to do nothing.
  await page.save();
  await expect.poll(() => page.state).toBe(readable ? 'ready' : 'failed');
  expect(page.printers).toMatchObject(readable ? [printer()] : []);
  // After the failed load the list is empty, and saving it would wipe the printers of the shop.
  if (!readable) await page.save();
  expect(project.writes.filter(({ uid, paths }) => uid === 'olivia' && paths.includes('list/cafe1'))).toEqual([]);
});
