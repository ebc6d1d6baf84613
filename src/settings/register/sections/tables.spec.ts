/*
 * Runs the register settings against a pretended project and device, and checks both what ends up
 * stored and what the user was told. `hub` builds one shop with tables 1, 2 and 5 and a developer
 * who is signed in to it; each test opens its own. Operations are started first and then passed to
 * `answer`, which taps, ticks or types through their dialogs before waiting for the result.
 * Several tests write to the project between those two moments, to play a change made on another
 * device.
 */
import { describe, expect, it } from 'vitest';
import type { QrLink, Shop, TableCell } from '#records';
import { layoutOf, newTable } from '#records/layout';
import { deviceOn, order, pictureFile, type Prepared, pretendedPictures, projectWith, shop, user } from '#testing';
import { hubPage } from '../hub.fixture';
import { CustomerTabletComponent } from './customer-tablet/customer-tablet.component';
import { makeDate, tableEntries } from './qr-links/table-list';
import { TableOrderSettingsComponent } from './table-order/table-order-settings.component';
import { endsRun, GridSetComponent } from './table-sets/grid-set.component';
import { TableSetsComponent } from './table-sets/table-sets.component';
import { UsefulComponent } from './useful/useful.component';

/**
 * `layoutOf` adds the four order-type cells after the numbered ones, so `floorOf(1, 2, 5)` has
 * seven cells.
 */
const floorOf = (...numbers: number[]) => layoutOf({ gridSet: numbers.map(number => newTable(number)) });

/**
 * `fields` override those of the shop, and `documents` are spread last, so they can add records or
 * replace the default ones.
 */
async function hub(fields: Shop = {}, documents: Prepared = {}) {
  const project = await projectWith({
    'list/cafe1': shop({ name: 'Fish/Chips 50%', members: ['dev'], POSTYPE: 'table', gridSet: floorOf(1, 2, 5), ...fields }),
    'user/dev': user({ shopkey: 'cafe1', developer: true }),
    ...documents,
  });
  const device = await deviceOn(project, { uid: 'dev', session: true, providers: [pretendedPictures()] });
  const { person } = device;

  /** Sees an operation through: a text is a button to tap, a list is ticked, and a record is typed. */
  async function answer(operation: Promise<unknown>, ...steps: (string | string[] | Record<string, string>)[]) {
    // The steps run strictly in order, since each dialog may open only after the one before it was
    // answered.
    for (const step of steps)
      await (typeof step === 'string' ? person.tap(step) : Array.isArray(step) ? person.tick(...step) : person.fill(step));
    // Waited for last: the operation is itself waiting for the dialogs, so awaiting it before the
    // steps would never finish.
    await operation;
  }
  // Reads the project's database and not the page's copy, so an expectation on it proves that a
  // change was really saved.
  const stored = () => project.db.get('list/cafe1') as Promise<Shop & { gridSet: TableCell[] }>;
  return { ...hubPage(device), project, device, person, answer, stored };
}

// The shop's name holds a slash, a space and a percent sign, each of which would break the path if
// it were not encoded.
it('shares a link that survives any name', async () => {
  const { section, device } = await hub();
  await section(UsefulComponent).shareLink('shop');
  await section(UsefulComponent).moveLink('booking');
  // The journal holds one entry, as `moveLink` navigates instead of sharing.
  expect(device.shell.journal.of('shared')).toEqual([
    expect.stringMatching(/^Share SERVORA: .+\/home\/list\/shop\/cafe1\/Fish%2FChips%2050%25$/),
  ]);
  expect(device.navigation.url).toBe('/bk/cafe1');
});

it('stores the choices for table orders key by key', async () => {
  // The 2 is on purpose a value that the customer info question does not offer, and `cashDiscount`
  // is a neighbour that no question here may touch.
  const { section, project, answer, stored } = await hub({ POS_options: { tableOrderCustomerInfo: 2, cashDiscount: 5 } });
  await answer(section(TableOrderSettingsComponent).displayProcessFunc(), ['Off'], 'Save');
  // "Save" is tapped with nothing ticked, so the stored 2 has to survive.
  await answer(section(TableOrderSettingsComponent).setTableOrderCustomerInfo(), 'Save');
  // "1.5" is a positive number and is stored as 1.5; "abc" is not one and is stored as null.
  await answer(section(TableOrderSettingsComponent).expireTableOrderTime(), { expire: '1.5', restore: 'abc' }, 'Save');
  expect((await stored()).POS_options).toEqual({
    tableOrderCustomerInfo: 2,
    cashDiscount: 5,
    displayProcess: false,
    autoExpireTime: 1.5,
    autoRestoreTime: null,
  });

  // The dialog is opened before the next write, so it still shows 1.5 for expiring while the shop
  // already holds 2. Only the restore time is typed, and the 2 must not fall back to 1.5.
  const expiring = section(TableOrderSettingsComponent).expireTableOrderTime();
  await project.db.update('list/cafe1', { 'POS_options.autoExpireTime': 2 });
  await answer(expiring, { restore: '8' }, 'Save');
  expect((await stored()).POS_options).toMatchObject({ autoExpireTime: 2, autoRestoreTime: 8 });
});

describe('QR links', () => {
  // Takes the table as text or as number, because stored links come in both forms.
  const link = (opens: string | number, more: Partial<QrLink> = {}) => ({ shopkey: 'cafe1', do: opens, ...more });
  async function hubWithLinks(documents: Prepared = {}) {
    const opened = await hub({}, documents);
    const links = async () => (await opened.project.db.list({ collection: 'qrlink' })) as { id: string; data: QrLink }[];
    return { ...opened, links };
  }

  // A range that runs backwards, a range of letters and an empty entry are dropped one by one,
  // while a range that is far too long makes the whole list undefined.
  it.each([
    ['1, 2-4,t', ['1', '2', '3', '4', 't']],
    ['5-3,a-b,,7', ['7']],
    ['1-30000000000', undefined],
  ])('reads the list "%s"', (typed, entries) => expect(tableEntries(typed)).toEqual(entries));

  // Months count from 0 in `Date`, so the 2 appears as 03 in the stamp.
  it('stamps a file with the time of the device', () => expect(makeDate(new Date(2024, 2, 5, 21, 7))).toBe('240305_2107'));

  it('are said to be generated only when they are stored', async () => {
    const { page, project, person, answer, links } = await hubWithLinks();
    // Refuses a single write, so the first attempt fails and the second, with other tables, goes
    // through.
    project.misbehave('write', 'qrlink', { outcome: 'refuse', times: 1 });
    await answer(page.qrLinks.generateQRCode(), { text: '9' }, 'Generate');
    await answer(page.qrLinks.generateQRCode(), { text: '2-3,tb' }, 'Generate');
    expect(person.toasts).toEqual(['The QR codes were not changed. The server refused the change.', 'Generated QR Code(s).']);
    // Sorted because the order of the links does not matter. Table 9 is missing, which shows that
    // the refused attempt left nothing behind; "tb" gave a takeaway link with a description.
    expect((await links()).map(({ data }) => `${data.do} ${data.desc ?? ''}`).sort()).toEqual(['2 ', '3 ', 'takeaway QR Business Card']);
  });

  it('lead to the table that staff call by a name', async () => {
    const { page, project, answer, links } = await hubWithLinks();
    // Table 2 is named "Takeaway" to clash with the entry "t", and table 5 is named "12A" to be
    // found by "12a" in another case.
    const names = ['1', 'Takeaway', '12A'];
    await project.db.update('list/cafe1', { gridSet: floorOf(1, 2, 5).map((cell, at) => ({ ...cell, name: names[at] })) });
    // The page follows the database with a delay; without this wait the codes could be generated
    // from the old names.
    await expect.poll(() => page.settings.shopoptions.gridSet[2].name).toBe('12A');
    await answer(page.qrLinks.generateQRCode(), { text: '12a,t' }, 'Generate');
    // Builds the labels exactly as the list shows them, since `answer` ticks by label; a named
    // table has its name in brackets.
    const labels = (await links()).map(({ id, data }) => (data.do === '5' ? `5: ${id} (12A)` : `takeaway: ${id}`));
    await answer(page.qrLinks.manageQRlist(), labels, 'Renew');
    // Compared as sets, so only the targets count and not the order in which the renewed links are
    // listed.
    expect(new Set((await links()).map(({ data }) => data.do))).toEqual(new Set(['5', 'takeaway']));
  });

  it('are removed whether they hold their table as text or as number, and leave no table merged into nothing', async () => {
    // Links a and b differ only in the type of their table, c is merged into a, and d is for the
    // same table number in another shop.
    const { page, answer, links } = await hubWithLinks({
      'qrlink/a': link('3'),
      'qrlink/b': link(3),
      'qrlink/c': link('4', { mergeTableKey: 'a', mergeTableNo: '3' }),
      'qrlink/d': link('3', { shopkey: 'other' }),
    });
    await answer(page.qrLinks.removeQRCode(), { text: '3' }, 'Remove', 'Remove');
    // Both links to table 3 are gone, c has lost its two merge fields but still leads to table 4,
    // and the link of the other shop is untouched.
    expect((await links()).map(({ data }) => data)).toEqual([link('4'), link('3', { shopkey: 'other' })]);
  });

  it('are renewed together with the merges that lead to them', async () => {
    const { page, answer, links } = await hubWithLinks({ 'qrlink/a': link(3), 'qrlink/b': link('4', { mergeTableKey: 'a' }) });
    await answer(page.qrLinks.manageQRlist(), ['3: a'], 'Renew');
    // Relies on the links being listed by id: "b" sorts before the new id, which starts with
    // "cafe1_".
    const [merged, renewed, ...others] = await links();
    // The empty rest shows that the old link was removed, and the number 3 has become the text "3"
    // on the way.
    expect([renewed.id, renewed.data.do, others]).toEqual([expect.stringMatching(/^cafe1_/), '3', []]);
    expect(merged.data.mergeTableKey).toBe(renewed.id);
  });

  it('are transferred only to a shop that exists', async () => {
    const { page, person, answer, links } = await hubWithLinks({ 'qrlink/a': link('3'), 'list/cafe2': shop({ name: 'Two' }) });
    // One key has a slash and so cannot be a document id, the other is well formed but belongs to
    // no shop; both get the same answer.
    for (const shopkey of ['no/such', 'nosuch']) await answer(page.qrLinks.manageQRlist(true), 'Transfer', { shopkey }, 'Check');
    expect(person.toasts).toEqual(['Wrong shopkey', 'Wrong shopkey']);
    // The blanks around the key check that it is trimmed before the shop is looked up.
    await answer(page.qrLinks.manageQRlist(), 'Select All', 'Transfer', { shopkey: ' cafe2 ' }, 'Check', 'Confirm');
    // A transfer keeps the id of the link and changes only the shop that it belongs to, so a code
    // with that id can stay in use.
    expect(await links()).toMatchObject([{ id: 'a', data: { shopkey: 'cafe2', shopname: 'Two' } }]);
  });
});

describe('the layout', () => {
  const numbersOf = ({ gridSet }: { gridSet: TableCell[] }) => gridSet.map(cell => cell.tblno).join(' ');

  it('marks the breaks in its numbering', () => {
    const cells = floorOf(1, 3, 4, 6, 7);
    // Table 1 is not marked although 3 follows it, because the first row never counts as a break.
    // Table 4 is followed by 6, and 7 by an order-type cell.
    expect(cells.filter((_, at) => endsRun(cells, at)).map(cell => cell.tblno)).toEqual([4, 7]);
  });

  it('is renumbered, sorted and saved, while tablets are locked elsewhere', async () => {
    const { page, section, project, person, answer, stored } = await hub();
    // Number 5 is taken by the third table, so this edit is refused and must not begin a draft.
    await answer(section(GridSetComponent).setTableNumber(0), { number: '5' }, 'Confirm');
    expect(page.layout.layoutDraft, 'a list that nothing was changed in follows the floor').toBeUndefined();
    await answer(section(GridSetComponent).setTableNumber(0), { number: '12' }, 'Confirm');
    section(GridSetComponent).reOrderGridSet();
    // Locks table 2 after the draft was begun. Locks are left out when the floor is compared, so
    // the save still goes through and has to keep this one.
    await project.db.update('list/cafe1', { gridSet: floorOf(1, 2, 5).map(cell => ({ ...cell, clientTabletLock: cell.tblno === 2 })) });
    await section(GridSetComponent).saveGridSet();
    expect(person.toasts).toEqual(['No. 5 is already exist.', 'Reordered']);
    // The 12 moved behind 5, and the order-type cells stayed last in their own order.
    expect(numbersOf(await stored())).toBe('2 5 12 dinein pickup delivery all');
    // The first cell is now table 2 with its lock. The renumbered table had its old number as
    // name, so its name follows to "12".
    expect((await stored()).gridSet).toMatchObject([{ clientTabletLock: true }, {}, { name: '12' }, {}, {}, {}, {}]);
  });

  it.each([
    {
      why: 'is not saved over a floor that was changed meanwhile',
      now: floorOf(1, 2, 5, 6),
      toasts: [expect.stringContaining('changed on another device')],
    },
    { why: 'counts as saved when only the answer to the first try was lost', now: floorOf(1, 2, 5).slice(1), toasts: [] },
  ])('$why', async ({ now, toasts }) => {
    // Both cases make the same edit, removing table 1, and differ only in what the database holds
    // when the save starts. An added table 6 matches neither the floor that was read nor the
    // edited one; a floor already without table 1 equals the edited one.
    const { section, project, person, stored } = await hub();
    section(GridSetComponent).removeGrid(0);
    await project.db.update('list/cafe1', { gridSet: now });
    await section(GridSetComponent).saveGridSet();
    expect(person.toasts).toEqual(toasts);
    // Holds in both cases: the foreign floor is left alone, and the floor that already matches is
    // not altered.
    expect((await stored()).gridSet).toEqual(now);
  });

  it('takes a table away from unpaid orders only after a question', async () => {
    const seated = order({ tableno: 2 });
    // Puts the reset hour half a day away from now, such as 21 at 9 o'clock, so that an order
    // dated now falls well inside the current day whenever the test runs.
    const { section, person, answer, stored } = await hub(
      { resettime: (new Date().getHours() + 12) % 24 },
      {
        'order/a': { ...seated, orderinfo: { ...seated.orderinfo, orderdate: new Date() } },
        'list/cafe1/gridSet/a': { name: 'Winter', gridSet: floorOf(1, 5) },
      },
    );
    // The set lacks table 2, which has the open order; "Cancel" answers the question about it, and
    // the floor stays.
    await answer(section(TableSetsComponent).selectGridSet(), 'Winter', 'Cancel');
    // Giving table 2 the number 3 takes it away from its order just as removing it would.
    await answer(section(GridSetComponent).setTableNumber(1), { number: '3' }, 'Confirm');
    await answer(section(GridSetComponent).saveGridSet(), 'Cancel');
    expect(person.saw('alert').at(-1)).toMatchObject({ header: 'Table has unpaid orders', subHeader: expect.stringContaining('2') });
    expect(numbersOf(await stored())).toMatch(/^1 2 5 /);
    // The draft outlives the cancelled save, so the second save needs no new edit.
    await answer(section(GridSetComponent).saveGridSet(), 'Continue');
    expect(numbersOf(await stored())).toMatch(/^1 3 5 /);
  });

  it("leaves its unsaved edits behind when the user's shop changes", async () => {
    const { page, section, project } = await hub({}, { 'list/cafe2': shop({ members: ['dev'], gridSet: floorOf(8) }) });
    // Begins a draft for the first shop, which would hide the floor of the second one if it were
    // kept.
    section(GridSetComponent).removeGrid(0);
    await project.db.update('user/dev', { shopkey: 'cafe2' });
    await expect.poll(() => page.settings.shopkey).toBe('cafe2');
    expect(numbersOf({ gridSet: page.layout.workingLayout })).toMatch(/^8 dinein/);
  });

  it('is kept as it is shown, three times at most, and applied and deleted', async () => {
    const sets = { 'list/cafe1/gridSet/a': { name: 'A', gridSet: [] }, 'list/cafe1/gridSet/b': { name: 'B', gridSet: [] } };
    const { section, project, person, answer, stored } = await hub({}, sets);
    // The draft now shows tables 1 and 5 while the database still has 2, so the set shows whether
    // the visible list was saved.
    section(GridSetComponent).removeGrid(1);
    await answer(section(TableSetsComponent).saveGridset(), { name: 'Winter' }, 'Save');
    // Needs no answers: with three sets stored it ends in a toast before asking for a name.
    await section(TableSetsComponent).saveGridset();
    expect(person.toasts.at(-1)).toBe('Max Table Set number is 3');
    await answer(section(TableSetsComponent).selectGridSet(), 'Winter');
    expect([numbersOf(await stored()), (await stored()).gridLasttable]).toEqual(['1 5 dinein pickup delivery all', 2]);
    // Works from the list that `selectGridSet` has just filled, because deleting does not read the
    // sets itself.
    await answer(section(TableSetsComponent).deleteGridSet(), 'B', 'Delete');
    expect(await project.db.get('list/cafe1/gridSet/b')).toBeUndefined();
  });

  it('keeps a table that was added while the question about the tablets was open', async () => {
    const { section, project, answer, stored } = await hub();
    // Started but not yet confirmed when the floor is replaced below, so the lock has to be put on
    // the cells stored at the time of writing, table 9 included.
    const locking = section(CustomerTabletComponent).toggleClientTabletLock(true);
    await project.db.update('list/cafe1', { gridSet: floorOf(1, 9) });
    await answer(locking, 'Confirm');
    expect((await stored()).gridSet).toEqual(floorOf(1, 9).map(cell => ({ ...cell, clientTabletLock: true })));
  });
});

it('adds and removes slides of the standby screen, and leaves out a picture that is broken', async () => {
  const { section, person, answer, stored } = await hub();
  // Has just the two properties of a file input that the upload is given here: the files and its
  // value.
  const picked = (...names: string[]) => ({ files: names.map(pictureFile), value: '' });
  // The last five characters are enough to tell the slides apart, as in "a.jpg".
  const slides = async () => (await stored()).clienttablet_options?.banner?.map(({ img }) => img.path?.slice(-5));
  // Six files are over the limit of five, and none of them is taken.
  await section(CustomerTabletComponent).banners.htmlupload(picked('1.jpg', '2.jpg', '3.jpg', '4.jpg', '5.jpg', '6.jpg'));
  // The broken file is skipped with a toast while the three others are kept in order, as the
  // removal below relies on.
  await section(CustomerTabletComponent).banners.htmlupload(picked('a.jpg', 'broken.jpg', 'b.jpg', 'c.jpg'));
  expect(person.toasts).toEqual(['You can only upload a maximum of 5 files', '"broken.jpg" was not uploaded. Please try again.']);

  // Index 1 is "b.jpg", the second slide that was kept.
  await answer(section(CustomerTabletComponent).banners.removeImage_list(1), 'Remove');
  expect(await slides()).toEqual(['a.jpg', 'c.jpg']);
  expect(person.toasts.slice(2)).toEqual(['The image file has been removed.', 'The image thumbnail file has been removed.']);
  await answer(section(CustomerTabletComponent).banners.removeImage_list(), 'Remove');
  // Without an index all slides go, and the field is stored as null, not as an empty list.
  expect((await stored()).clienttablet_options).toEqual({ banner: null });
});
