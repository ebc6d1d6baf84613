import { describe, expect, it, vi } from 'vitest';
import { deviceKeys } from '#app';
import { TableSessions } from '#ordering/table-session';
import { CloudFunctions, DeviceStorage, pause, serverTime } from '#platform';
import { type PosOptions, ShopStatus, type TableCell, type TableMove } from '#records';
import { memoryStorage, order, type Prepared, user } from '#testing';
import { cafe, clockAt, phoneOn, visit } from '../shop/shop.fixture';
import { GuestGateComponent } from './gate.component';
import { isMobileNumber, storedNumber } from './mobile-number';

const THANKS = '/home/list/shop/cafe1/Test%20Cafe/thanksvisit';
const gridSet: TableCell[] = [{ tblno: 12, name: '12', type: 'rect', x: 0, y: 0, cols: 5, rows: 5 }];

async function atTable(POS_options: PosOptions, { minutesAgo = 0, uid = '', more = {} as Prepared } = {}) {
  const project = await cafe({ gridSet, POS_options, members: ['staff'] }, undefined, more);
  const session = {
    shopkey: 'cafe1',
    lastordertime: Date.now() - minutesAgo * 60_000,
    orderkeyArr: ['first', 'second'],
    directorderTable: '12',
  };
  const device = await phoneOn(project, { uid, stored: { tableorder: [session] } });
  return { project, device, page: await visit(device, { qrkey: 't12' }), visited: device.navigation.visited };
}

describe('the gate', () => {
  it.each([
    ['0412345678', '+61412345678'],
    ['041-234-5678', '+61412345678'],
    ['(041) 234 5678', '+61412345678'],
    ['610412345678', '+61412345678'],
    ['+61412345678', '+61412345678'],
    ['0755501234', '0755501234'],
    ['+86 138 0013 8000', '+8613800138000'],
    ['+7 912 345-67-89', '+79123456789'],
    ['+7 912 345', false],
    ['0412 345 678', false],
    ['041234567', false],
  ])('takes %s as %s', (typed, stored) => expect(isMobileNumber(typed) && storedNumber(typed)).toBe(stored));

  it('opens the menu for a valid number, and signs up only a guest who agrees', async () => {
    const { project, device, page } = await atTable({ tableOrderCustomerInfo: 1, QRcallattendant: true });
    const give = (guestCustomerInfo: string, marketingConsent: boolean) => {
      const gate = device.make(GuestGateComponent, { shop: page.shop, guestCustomerInfo, marketingConsent });
      gate.contactverify_global();
      gate.getTableOrderCustomerInfo();
    };
    give('0412', true);
    expect(device.person.toasts).toEqual(['Please enter your phone number correctly.']);
    expect([page.shop.gatePending, page.staffCall.offered, page.visit.ordersOffered]).toEqual([true, false, false]);

    give('0499999999', false);
    give('0412345678', true);
    expect([page.shop.gatePending, page.staffCall.offered, page.visit.ordersOffered]).toEqual([false, true, true]);
    expect(await device.get(DeviceStorage).get(deviceKeys.guestCustomerInfo)).toBe('+61412345678');
    await expect
      .poll(() => project.db.list({ collection: 'list/cafe1/subscriber' }))
      .toMatchObject([{ data: { contact: '+61412345678', subscribeStatus: true, shopkey: 'cafe1' } }]);
  });

  it('gives each number one subscriber, and an id that is as short as in campaigns and follows from no other', async () => {
    const POS_options = { tableOrderCustomerInfo: 1 } as const;
    const more = { 'list/plain': { status: ShopStatus.open }, 'list/new': { status: ShopStatus.pending, POS_options } };
    const { project, device } = await atTable(POS_options, { more });
    const signUp = (contact: string, shopkey = 'cafe1') => device.get(CloudFunctions).call('addMarketingSubscriber', { shopkey, contact });
    await Promise.all([signUp('+61412345678'), signUp('+61412345678')]);
    await signUp('0755501234');

    const stored = await project.db.list<{ sbid: string }>({ collection: 'list/cafe1/subscriber', orderBy: ['contact'] });
    expect(stored).toMatchObject([{ data: { subscribeStatus: true } }, { data: { subscribeStatus: false } }]);
    const [first, second] = stored.map(({ data }) => data.sbid);
    expect([first, second]).toEqual([expect.stringMatching(/^\w{4}$/), expect.stringMatching(/^\w{4}$/)]);
    expect(Math.abs(parseInt(first, 36) - parseInt(second, 36))).toBeGreaterThan(10);
    await project.db.update(`list/cafe1/subscriber/${stored[0].id}`, { subscribeStatus: false, optDate: new Date() });
    await signUp('+61412345678');
    expect(await project.db.get(`list/cafe1/subscriber/${stored[0].id}`)).toMatchObject({ subscribeStatus: true, sbid: first });
    // The kiosk takes numbers from abroad too.
    await project.db.update(`list/cafe1/subscriber/${stored[1].id}`, { subscribeStatus: true, contact: '+821012345678' });
    await signUp('+821012345678');
    expect(await project.db.get(`list/cafe1/subscriber/${stored[1].id}`)).toMatchObject({ subscribeStatus: true });
    await expect(signUp('<b>hello</b>')).rejects.toThrow('no phone number');
    for (const shop of ['plain', 'new']) await expect(signUp('+61412345678', shop)).rejects.toThrow('does not ask');
  });
});

describe('the bell', () => {
  const CALL = 'list/cafe1/tablecall/12';

  it('calls staff, rests for a while, and can be taken back', async () => {
    const { project, device, page } = await atTable({ QRcallattendant: true });
    void page.staffCall.callattendantCheck();
    await device.person.tap('Call');
    await expect.poll(() => page.staffCall).toMatchObject({ waitingAttendant: true, blockCalling: true });
    await expect.poll(() => device.person.toasts).toEqual(['Requested an attendant']);
    await expect.poll(() => project.db.get(CALL, { serverOnly: true })).toMatchObject({ call: true, checkout: false });
    expect(project.cloud.outbox.pushes.list(project.id)).toMatchObject([{ topic: 'cafe1', body: 'from Table. 12' }]);

    await page.staffCall.offStaffCalling();
    expect(await project.db.get(CALL, { serverOnly: true })).toBeUndefined();
  });

  it('goes on calling when the push fails, until staff remove the call', async () => {
    const { project, device, page } = await atTable({ QRcallattendant: true });
    project.refuse('function', 'sendNoti');
    await page.staffCall.callattendant();
    await device.db.delivered();
    expect(device.person.toasts).toEqual(['Please call to the restaurant.']);
    expect(page.staffCall.waitingAttendant).toBe(true);

    await project.db.delete(CALL);
    await expect.poll(() => page.staffCall.waitingAttendant).toBe(false);
  });
});

it('guests whom staff have moved go on at their new table, and back again', async () => {
  const more = { 'order/first': order({ tableno: 12 }), 'order/second': order({ tableno: 12 }) };
  const { project, device, page } = await atTable({}, { more });
  const moveTo = (tableno: number) =>
    project.db.batch(writes =>
      ['first', 'second'].forEach(id =>
        writes.update(`order/${id}`, {
          detail: { ...more['order/first'].detail, tableno, tablenowas: tableno === 11 ? 12 : 11, tableMoveCount: 1 },
        }),
      ),
    );
  page.visit.openTableorder();
  await device.person.dialog();
  await moveTo(11);
  await expect.poll(() => [page.shop.scannedQR, device.gv.directorderTable, device.gv.directorderMoved]).toEqual(['11', '11', true]);
  await expect.poll(async () => (await device.person.dialog()).inputs).toMatchObject({ directorderTable: '11' });
  await moveTo(12);
  await expect.poll(() => [page.shop.scannedQR, device.gv.directorderTable, device.gv.directorderMoved]).toEqual(['12', '12', false]);

  await moveTo(11);
  await expect.poll(() => page.shop.scannedQR).toBe('11');
  await page.visit.goThanks();
  expect(device.get(TableSessions).endedAt).toEqual({ shopkey: 'cafe1', table: '11' });
});

it('guests who have not ordered yet go where their party is moved, also when they load the page anew, and new guests stay', async () => {
  const project = await cafe();
  const move = (from: number, to: number) => project.db.set(`list/cafe1/tableMoves/${from}`, { from, to, movedDate: serverTime() });
  await move(5, 9);
  const tab = memoryStorage();
  const device = await phoneOn(project, { tab });
  const page = await visit(device, { qrkey: 't5' });
  await expect.poll(() => device.gv.arrival?.lastMove).toBeGreaterThan(0);
  expect(page.shop.scannedQR).toBe('5');

  await device.db.setConnected(false);
  await move(5, 7);
  await move(7, 12);
  await device.db.setConnected(true);
  await expect.poll(() => [page.shop.scannedQR, device.gv.directorderMoved]).toEqual(['12', true]);
  await move(12, 7);
  await expect.poll(() => page.shop.scannedQR).toBe('7');

  const [reloaded, another] = [await phoneOn(project, { tab }), await phoneOn(project, {})];
  const [again, others] = [await visit(reloaded, { qrkey: 't5' }), await visit(another, { qrkey: 't5' })];
  await expect.poll(() => again.shop.scannedQR).toBe('7');
  await expect.poll(() => another.gv.arrival).toMatchObject({ table: '5' });
  expect(others.shop.scannedQR).toBe('5');
});

it.each([0, 300])('guests of a merged table go along too when the merge ends %i ms after the move', async delay => {
  const merged = { shopkey: 'cafe1', do: '5', mergeTableNo: '12', mergeTableKey: 't12' };
  const project = await cafe({}, undefined, { 'qrlink/t5': merged });
  const device = await phoneOn(project, {});
  const page = await visit(device, { qrkey: 't5' });
  await expect.poll(() => device.gv.arrival?.table).toBe('12');
  const move = { from: 12, to: 7, movedDate: serverTime() };
  await project.db.set('list/cafe1/tableMoves/5', move);
  await project.db.batch(writes => {
    writes.set('list/cafe1/tableMoves/12', move);
    if (!delay) writes.set('qrlink/t5', { shopkey: 'cafe1', do: '5' });
  });
  if (delay) await expect.poll(() => page.shop.scannedQR).toBe('7');
  await project.db.set('qrlink/t5', { shopkey: 'cafe1', do: '5', title: 'Test Cafe' });
  await expect.poll(() => [page.shop.linkedTable, page.shop.scannedQR]).toEqual(['5', '7']);
});

it('a guest who scans the code of another table stays there, though an earlier party was moved from there to his first', async () => {
  const project = await cafe();
  const move = (from: number, to: number) => project.db.set(`list/cafe1/tableMoves/${from}`, { from, to, movedDate: serverTime() });
  await move(12, 5);
  await move(5, 9);
  const device = await phoneOn(project, {});
  for (const table of ['5', '12']) {
    const page = await visit(device, { qrkey: `t${table}` });
    await expect.poll(() => device.gv.arrival?.table).toBe(table);
    expect(page.shop.scannedQR).toBe(table);
    page.ionViewWillLeave();
  }
});

it('guests who have not ordered yet go back when the move of their party is undone, and those who sat at the other table stay', async () => {
  const project = await cafe();
  const [device, stranger] = [await phoneOn(project, {}), await phoneOn(project, {})];
  const [page, other] = [await visit(device, { qrkey: 't5' }), await visit(stranger, { qrkey: 't12' })];
  await expect.poll(() => [device.gv.arrival?.table, stranger.gv.arrival?.table]).toEqual(['5', '12']);
  await project.db.set('list/cafe1/tableMoves/5', { from: 5, to: 12, movedDate: serverTime() });
  await expect.poll(() => page.shop.scannedQR).toBe('12');
  const { movedDate } = (await project.db.get<TableMove>('list/cafe1/tableMoves/5'))!;
  await project.db.set('list/cafe1/tableMoves/12', { from: 12, to: 5, movedDate: serverTime(), undoes: movedDate });
  await expect.poll(() => page.shop.scannedQR).toBe('5');
  await pause(300);
  expect([page.shop.scannedQR, other.shop.scannedQR]).toEqual(['5', '12']);
});

it('a guest whose own orders staff have taken back to his table stays there, though his party has moved on', async () => {
  const { project, device, page } = await atTable(
    {},
    { more: { 'order/first': order({ tableno: 12 }), 'order/second': order({ tableno: 12 }) } },
  );
  const seat = (detail: object) => project.db.batch(writes => ['first', 'second'].forEach(id => writes.merge(`order/${id}`, { detail })));
  await expect.poll(() => device.gv.arrival?.table).toBe('12');
  await device.db.setConnected(false);
  await project.db.set('list/cafe1/tableMoves/12', { from: 12, to: 7, movedDate: serverTime() });
  await seat({ tableno: 7, tablenowas: 12, tableMoveCount: 1 });
  await device.db.setConnected(true);
  await expect.poll(() => [page.shop.scannedQR, device.gv.arrival?.table]).toEqual(['7', '7']);

  const enter = vi.spyOn(page.entry, 'initHelper');
  await seat({ tableno: 12, tablenowas: null });
  await expect.poll(() => page.shop.scannedQR).toBe('12');
  await pause(500);
  expect(enter).toHaveBeenCalledTimes(1);
});

describe('the end of a visit', () => {
  it('comes with the minute check once its time is up', async () => {
    clockAt(new Date().toISOString());
    const { visited } = await atTable({ tableOrderAutoExpire: true }, { minutesAgo: 179.5 });
    expect(visited).toEqual([]);
    vi.advanceTimersByTime(60_000);
    await expect.poll(() => visited).toEqual([THANKS]);
  });

  it('is forgotten after the restore time', async () => {
    const { device, visited } = await atTable({ tableOrderAutoExpire: true }, { minutesAgo: 361 });
    await expect.poll(() => device.get(TableSessions).of('cafe1')).toBeUndefined();
    expect(visited).toEqual([]);
  });

  it.each([
    { developer: false, goesTo: [] },
    { developer: true, goesTo: [THANKS] },
  ])("comes to the shop's staff only if they are developers: $developer", async ({ developer, goesTo }) => {
    const more = { 'user/staff': user({ shopkey: 'cafe1', developer }) };
    const { device, visited } = await atTable({ tableOrderAutoExpire: true }, { minutesAgo: 181, uid: 'staff', more });
    await device.get(TableSessions).of('cafe1');
    expect(visited).toEqual(goesTo);
  });

  it('comes for a signed-in guest who has reviewed an order, which its id alone does not open', async () => {
    const reviewed = order({ paid: 'paid', state: 0, detail: { processdone: true }, orderinfo: { uid: 'casey', shopreviewkey: 'r' } });
    const more = { 'user/casey': user(), 'order/first': reviewed, 'order/second': reviewed };
    const { visited } = await atTable({ tableOrderForceExpire: true }, { uid: 'casey', more });
    await expect.poll(() => visited).toEqual([THANKS]);
  });

  it("comes when the guest's own orders are all paid, and waits for an open cart", async () => {
    const paid = (orderno: string) => order({ orderno, paid: 'paid', state: 0, detail: { processdone: true } });
    const more = { 'order/first': paid('1'), 'order/second': order({ orderno: '2', tableno: 12 }), 'order/strangers': paid('2') };
    const { project, device, page, visited } = await atTable({ tableOrderForceExpire: true }, { more });
    const heardAll = async () => {
      await device.db.get('order/second', { serverOnly: true });
      await device.get(TableSessions).of('cafe1');
    };
    await heardAll();
    expect(visited).toEqual([]);

    void page.ordering.showcart();
    await device.person.dialog();
    await project.db.set('order/second', paid('2'));
    await heardAll();
    expect(visited).toEqual([]);

    await device.person.closeDialog();
    await expect.poll(() => visited).toEqual([THANKS]);
    expect(project.cloud.firestore.missingIndexes.take()).toEqual([]);
  });
});
