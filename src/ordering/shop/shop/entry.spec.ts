/*
 * Tests how a shop page opens from a scanned code or a link, and how its order type is settled and
 * changed. A test prepares a project with `cafe`, takes a device with `phoneOn` and opens the page
 * with `visit`. It then checks the page, the state shared in `device.gv` and what the person was
 * shown. Later database changes reach the page in their own time, so their effects are polled for
 * instead of being read at once.
 */
import { describe, expect, it } from 'vitest';
import { CartLines } from '#ordering/cart';
import { deleteField, DeviceStorage } from '#platform';
import { describeTable, type TableCell } from '#records';
import { line, shop } from '#testing/records';
import { cafe, loaded, phoneOn, visit } from './shop.fixture';

/**
 * Only number, name and order type matter to these tests; position and size merely complete the
 * type.
 */
const cell = (tblno: number, name: string | number, ordertype?: TableCell['ordertype']): TableCell => ({
  tblno,
  name,
  ordertype,
  type: 'rect',
  x: 0,
  y: 0,
  cols: 5,
  rows: 5,
});
const names = (list: { name: string }[]) => list.map(({ name }) => name);

describe('a scanned code', () => {
  // The cart is opened without awaiting it, because the link has to be deleted while it is still
  // showing. The guest must then be sent home, lose the cart and be told exactly once.
  it('seats the guest at its table until the link is deleted, which closes the cart too', async () => {
    const project = await cafe();
    const device = await phoneOn(project);
    const page = await visit(device, { qrkey: 't12' });
    expect(device.gv).toMatchObject({ directorderTable: '12', pickup: 'dinein', tableorderShopkey: 'cafe1' });
    expect(page.shop).toMatchObject({ title: 'Test Cafe', open: true });
    expect(page.menu.menus).toMatchObject([{ name: 'Latte', finalPrice_dinein: 5 }]);

    void page.ordering.showcart();
    await device.person.dialog();
    await project.db.delete('qrlink/t12');
    await expect.poll(() => device.navigation.visited).toEqual(['/home']);
    await expect.poll(() => device.person.sees('modal')).toBe(false);
    expect(device.person.toasts).toEqual(['This QR is expired.']);
  });

  // While merged, the table number comes from the other link, but the custom data still comes from
  // the guest's own.
  it('follows a merge, and forgets the other table once it is undone', async () => {
    const custom = { label: 'Seat?' };
    const project = await cafe({}, undefined, { 'qrlink/t5': { shopkey: 'cafe1', do: '5', custom } });
    const device = await phoneOn(project);
    await visit(device, { qrkey: 't5' });

    await project.db.update('qrlink/t5', { mergeTableKey: 't12' });
    await expect.poll(() => device.gv).toMatchObject({ directorderTable: '12', cartcustom: custom });
    await project.db.update('qrlink/t5', { mergeTableKey: deleteField() });
    await expect.poll(() => device.gv.directorderTable).toBe('5');

    // Deleting the formerly merged link must no longer matter. The change to table 6 follows it,
    // so once that arrives the deletion has had its chance to act, and the empty list of visits
    // shows that the guest was not sent home.
    await project.db.delete('qrlink/t12');
    await project.db.update('qrlink/t5', { do: '6' });
    await expect.poll(() => device.gv.directorderTable).toBe('6');
    expect(device.navigation.visited).toEqual([]);
  });

  // The merge points at a link whose `shopkey` is another shop. Neither that shop nor its table 1
  // may be taken over; the guest stays at table 12 of the first.
  it("stays in its shop when staff have merged its table with another shop's", async () => {
    const project = await cafe({}, undefined, { 'qrlink/trap': { shopkey: 'trap', do: '1' }, 'list/trap': shop() });
    await project.db.update('qrlink/t12', { mergeTableKey: 'trap' });
    const device = await phoneOn(project);
    const page = await visit(device, { qrkey: 't12' });
    expect([page.shop.key, device.gv.directorderTable]).toEqual(['cafe1', '12']);
  });

  // Leaving and entering again imitates coming back to a page that was kept. The read and the wait
  // for deliveries give a second count time to show up before the stored one is checked.
  it('counts a takeaway scan once, however often the guest comes back to the page', async () => {
    const project = await cafe();
    const device = await phoneOn(project);
    const page = await visit(device, { qrkey: 'tw' });
    page.ionViewWillLeave();
    page.ionViewDidEnter();
    await device.db.get('qrlink/tw');
    await device.db.delivered();
    expect(await project.db.get('ananlytics/cafe1/performance/tw')).toMatchObject({
      count: 1,
      desc: 'Takeaway QR',
      shopnanme: 'Test Cafe',
    });
  });

  // A link that cannot be read must not be treated like a deleted one, so no toast appears. The
  // menu then has to load on reconnection alone, without another visit.
  it('is not called expired without a connection, and opens when that is back', async () => {
    const device = await phoneOn(await cafe());
    await device.db.setConnected(false);
    const page = await visit(device, { qrkey: 't12' });
    expect([page.shop.failure, device.person.toasts]).toEqual(['unreadable', []]);
    await device.db.setConnected(true);
    await expect.poll(() => names(page.menu.menus)).toEqual(['Latte']);
    expect(page.shop.failure).toBeUndefined();
  });

  // The timer is found under the table's number. Once it is deleted, the count must return to 2
  // and not stay at 6.
  it("takes the guest count from the table's timer", async () => {
    const project = await cafe({ useTablePax: true }, undefined, { 'list/cafe1/tableTimer/12': { pax: 6 } });
    const page = await visit(await phoneOn(project), { qrkey: 't12' });
    await expect.poll(() => page.shop.pax).toBe(6);
    await project.db.delete('list/cafe1/tableTimer/12');
    await expect.poll(() => page.shop.pax).toBe(2);
  });
});

describe('a shop link', () => {
  // The code may be part of the table value or stand in the query. Either way the table must come
  // out as plain '12', with the code stored beside its shop.
  it.each([
    { how: 'in the table value', value: '12?ordercode=0412', query: {} as Record<string, string> },
    { how: "in the address's query", value: '12', query: { ordercode: '0412' } },
  ])('stores the order code $how', async ({ value, query }) => {
    const device = await phoneOn(await cafe());
    await visit(device, { key: 'cafe1', do: value }, query);
    expect([device.gv.directorderTable, await device.get(DeviceStorage).get('ordercode')]).toEqual([
      '12',
      { shopid: 'cafe1', code: '0412' },
    ]);
  });

  // Only a numbered table given in the link itself is refused. Takeaway, no table at all and a
  // scanned code still open the menu, and a refusal must leave no table behind.
  it.each<{ params: Record<string, string>; refused: boolean; table: string | null }>([
    { params: { key: 'cafe1', do: '12' }, refused: true, table: null },
    { params: { key: 'cafe1', do: 'takeaway' }, refused: false, table: 'takeaway' },
    { params: { key: 'cafe1', do: 'no' }, refused: false, table: null },
    { params: { qrkey: 't12' }, refused: false, table: '12' },
  ])('is refused by a shop that blocks table links: $refused for $params', async ({ params, refused, table }) => {
    const device = await phoneOn(await cafe({ POS_options: { blockTableOrderUrl: true } }));
    const page = await visit(device, params);
    expect([page.menu.menus.length, device.gv.directorderTable]).toEqual([refused ? 0 : 1, table]);
    expect(device.person.alerts).toEqual(refused ? ['Wrong Access\nPlease access it with scanning table order QR code'] : []);
  });

  // The link's `name` must not become the title of a shop that does not exist. For the unreadable
  // case only the menu is refused; `allow` lifts that, and entering the same page again must clear
  // the failure.
  it('tells a missing shop from one that could not be read, and tries again', async () => {
    const project = await cafe({}, undefined, { 'list/cafe1': { name: 'Bare' } });
    const device = await phoneOn(project);
    expect((await visit(device, { key: 'gone', name: 'Call 0400 666 666' })).shop).toMatchObject({ failure: 'missing', title: '' });

    const allow = project.refuse('read', 'list/cafe1/menu');
    const page = await visit(device);
    expect(page.shop.failure).toBe('unreadable');
    allow();
    page.enter();
    await loaded(page);
    expect([page.shop.failure, names(page.menu.menus)]).toEqual([undefined, ['Latte']]);
  });

  // Links and code documents can carry any wording, so the title may come only from the shop's own
  // record. A key with slashes reaches a nested document shaped like a shop, which has to count as
  // missing. The number 5 as a table is accepted and becomes the text '5'.
  it.each<[string, Record<string, string>, object]>([
    ['its address', { key: 'cafe1', name: 'Ring 0400', do: 'Your card was charged. Ring 0400' }, { title: 'Test Cafe', scannedQR: '' }],
    ['the address of no shop', { key: '__a__', name: 'Ring 0400' }, { title: '', failure: 'unreadable' }],
    ['a document that poses as a shop', { key: 'cafe1/menu/fake' }, { title: '', failure: 'missing' }],
    ['a code that names its table by a number', { qrkey: 'worded' }, { title: 'Test Cafe', scannedQR: '5', failure: undefined }],
  ])('says nothing that somebody has written into %s', async (_, params, shown) => {
    const worded = { shopkey: 'cafe1', do: 5, title: 'Ring 0400', shopname: 'Ring 0400' };
    const page = await visit(
      await phoneOn(await cafe({}, undefined, { 'qrlink/worded': worded, 'list/cafe1/menu/fake': shop({ name: 'Ring 0400' }) })),
      params,
    );
    expect(page.shop).toMatchObject(shown);
  });

  // Both visits use table 12, so a leftover name or code from the first shop would look plausible
  // in the second. Each such field must be null there. Returning to the first page, which is not
  // built anew, must set them all again.
  it("keeps nothing of another shop's table, which is taken again on the way back", async () => {
    const link = { shopkey: 'cafe1', do: '12', custom: { label: 'Seat?' } };
    const device = await phoneOn(await cafe({ gridSet: [cell(12, 'Patio')] }, undefined, { 'qrlink/t12': link, 'list/other': shop() }));
    const first = await visit(device, { qrkey: 't12' });
    first.ionViewWillLeave();
    const second = await visit(device, { key: 'other', do: '12' });
    expect(device.gv).toMatchObject({ directorderTableName: null, directorderTableType: null, cartcustom: null, qrkey: null });

    second.ionViewWillLeave();
    first.ionViewDidEnter();
    await loaded(first);
    expect(device.gv).toMatchObject({ tableorderShopkey: 'cafe1', directorderTableName: 'Patio', cartcustom: link.custom, qrkey: 't12' });
  });
});

// A cell named just like its number counts as unnamed, and its takeaway type is not applied: table
// 2 is for dining in. Table 9 has no cell and gets the same defaults.
it.each([
  { table: '1', name: 'Window', type: 'takeaway' },
  { table: '2', name: null, type: 'dinein' },
  { table: '9', name: null, type: 'dinein' },
])('table $table is called $name and is for $type', ({ table, ...expected }) =>
  expect(describeTable([cell(1, 'Window', 'takeaway'), cell(2, '2', 'takeaway')], table)).toEqual(expected),
);

describe('the order type', () => {
  // The stored type is delivery, which neither setting allows. Soup is not served for takeaway, so
  // a list with Latte alone shows that the menu was filtered by the new type. Exactly one modal
  // shows that the change did not open the notice twice.
  it.each([{ deliverable: false }, { appPayable: false }])('changes by itself within one load when the shop has %j', async settings => {
    const project = await cafe({ ...settings, notice: 'Hello', notice_autopopup: true }, [
      {},
      { name: 'Soup', serviceType: { takeaway: false } },
    ]);
    const device = await phoneOn(project, { stored: { ordertype: 'delivery' } });
    const page = await visit(device);
    expect([device.gv.pickup, names(page.menu.menus), await device.get(DeviceStorage).get('ordertype')]).toEqual([
      'pickup',
      ['Latte'],
      'pickup',
    ]);
    await expect.poll(() => device.person.toasts).toEqual(['Now your order type is Takeaway']);
    await device.person.dialog();
    expect(device.person.saw('modal')).toHaveLength(1);
  });

  // With takeaway and dining in both off, the page does not switch to delivery by itself, even
  // where that is offered. The match covers the whole list, so the message must be all that the
  // tap brings up.
  it.each([
    { deliverable: true, message: 'Currently unavailable Takeaway order' },
    { deliverable: false, message: 'This store is currently unavailable for online ordering.' },
  ])('that has no stand-in refuses the tap: $message', async ({ deliverable, message }) => {
    const device = await phoneOn(await cafe({ deliverable, takeawayable: false, dineinable: false }));
    const page = await visit(device);
    await page.ordering.showDetail(page.menu.menus[0]);
    expect(device.person.seen).toMatchObject([{ kind: 'loading', message }]);
  });

  // A scanned takeaway code fixes the type, so here the guest gets a notice instead of a switch to
  // another type.
  it('of a takeaway code stays, with a notice, at a shop without takeaway', async () => {
    const device = await phoneOn(await cafe({ takeawayable: false }));
    await visit(device, { qrkey: 'tw' });
    expect(device.gv.pickup).toBe('pickup');
    expect(device.person.seen).toMatchObject([{ message: "It's not available takeaway order", duration: 5000 }]);
  });

  it('asks before it clears the cart, and changes without a connection too', async () => {
    const device = await phoneOn(await cafe({}, [{}, { name: 'Soup', serviceType: { takeaway: false } }]));
    const page = await visit(device);
    device.get(CartLines).add({ shopkey: 'cafe1', shopdata: shop() }, [line()]);

    // The question and its answer have to run together: the change waits for the tap, so awaiting
    // it first would never finish. Cancelling must keep type, cart and menu.
    await Promise.all([page.entry.changeOrdertype('dinein'), device.person.tap('Cancel')]);
    expect([device.gv.pickup, device.gv.cartcount, names(page.menu.menus)]).toEqual(['pickup', 1, ['Latte']]);

    await device.db.setConnected(false);
    await Promise.all([page.entry.changeOrdertype('dinein'), device.person.tap('Change')]);
    // Confirming empties the cart and brings Soup back, since only takeaway excluded it. Being
    // offline must not hold up any of this.
    expect([device.gv.pickup, device.gv.cart, names(page.menu.menus)]).toEqual(['dinein', [], ['Latte', 'Soup']]);
  });
});
