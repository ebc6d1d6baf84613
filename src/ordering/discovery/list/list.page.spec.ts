/*
 * Runs the shop list page and the location picker against a prepared project of documents and a
 * simulated device, then checks what the page holds and what the person is shown. Each test calls
 * `inTown` for a fresh project and device, makes the page with `device.make`, and calls its
 * methods as the template would. Shop positions are given in kilometres north of one point, so
 * that range rules can be read from the numbers. Calls that wait for a tap are started with
 * `void`, because awaiting them before the tap would block the test.
 */
import { describe, expect, it, vi } from 'vitest';
import { positionAt } from '#platform/maps';
import { deviceOn, type DeviceOptions, line, type Prepared, projectWith, shop, stamp, user } from '#testing';
import { LocationPage } from '../location/location.page';
import { ListPage } from './list.page';

/**
 * One degree of latitude is about 111.2 km, so `north(20)` adds 0.18 degrees and gives latitude
 * -27.29.
 */
const north = (km: number) => positionAt({ latitude: -27.47 + km / 111.2, longitude: 153.02 });
/**
 * The distances straddle both limits: 1 km is within the usual range of 6, 20 km is outside it but
 * under the 100 km for namesakes, and 120 km is beyond both.
 */
const town = {
  'list/pizza': shop({ name: 'Pizza', position: north(1), searchKeyword: ['pizza'] }),
  'list/sushi': shop({ name: 'Sushi Go', position: north(20), searchKeyword: ['sushi', 'sushigo'] }),
  'list/cairns': shop({ name: 'Sushi Go', position: north(120), searchKeyword: ['sushigo'] }),
};
const ids = (shops: { id: string }[]) => shops.map(({ id }) => id);

/**
 * Documents passed in are spread after the town, so a test can replace one of its shops by using
 * the same key.
 */
async function inTown(documents: Prepared = {}, options: DeviceOptions = {}) {
  const project = await projectWith({ ...town, ...documents });
  const device = await deviceOn(project, options);
  return { project, device, gv: device.gv, person: device.person };
}

describe('the shop list', () => {
  it('takes the place of a delivery from where the device is now', async () => {
    const before = { type: 'currentloc', range: 9, address: 'Yesterday Street', lat: -30, lng: 150 };
    const { project, device, gv } = await inTown({}, { stored: { locsetting: before } });
    const page = device.make(ListPage);
    // Only the address lookup fails here. The position is still found, so the shops must load, and
    // the stored address must go because it belongs to latitude -30.
    const mend = project.refuse('function', 'maps');
    await page.initlist();
    expect([ids(page.search.list), page.lacksAddress, gv.locsetting.address, gv.locsetting.lat]).toEqual([
      ['pizza'],
      true,
      undefined,
      -27.47,
    ]);
    // The same point is looked up again once the service answers, which shows that a failed lookup
    // is not remembered.
    mend();
    await page.initlist();
    expect(gv.locsetting.address).toContain('1 Test Street');
  });

  it('shows the shops among hundreds that nobody has approved, and one to vote for', async () => {
    // The fakes share place, name and keyword with the real shop, so status and `orderVote` are
    // what keeps them out.
    const fake = { name: 'Pizza', namelower: 'pizza', position: north(1), searchKeyword: ['pizza'], status: 0 } as const;
    const fakes = Object.fromEntries(Array.from({ length: 600 }, (_, at) => [`list/fake${at}`, fake]));
    const { device } = await inTown({ ...fakes, 'list/vote': { ...fake, orderVote: true } });
    const page = device.make(ListPage);
    await page.initlist();
    expect([page.search.loadFailed, ids(page.search.list).sort()]).toEqual([false, ['pizza', 'vote']]);
    // Emptied first, so that the second check cannot pass on what `initlist` had found.
    page.search.list = [];
    await Object.assign(page.search, { searchStr: 'pizza' }).searchlist();
    expect([page.search.loadFailed, ids(page.search.list).sort()]).toEqual([false, ['pizza', 'vote']]);
  });

  it('finds a shop by its name among hundreds that share a word of it', async () => {
    // The long content makes the 250 others about 5 MB together, and their keys sort before "wok".
    // A search that stopped early in key order would miss the shop that was asked for.
    const other = shop({ name: 'Thai Kitchen', searchKeyword: ['kitchen', 'thai'], content: 'x'.repeat(20_000) } as object);
    const others = Object.fromEntries(Array.from({ length: 250 }, (_, at) => [`list/a${at}`, other]));
    const { device } = await inTown({ ...others, 'list/wok': shop({ name: 'Wok Kitchen', searchKeyword: ['wok', 'kitchen'] }) });
    const page = device.make(ListPage);
    await Object.assign(page.search, { searchStr: 'Wok Kitchen' }).searchlist();
    // 250 others and the one wanted make 251. No shop of the town has either keyword.
    expect([page.search.list.length, ids(page.search.list)]).toEqual([251, expect.arrayContaining(['wok'])]);
  });

  it('leads to the picker without a position, and leaves alone who closes it', async () => {
    const { device, person } = await inTown();
    device.shell.position = null;
    const page = device.make(ListPage);
    // Not awaited: this call ends after the alert has been answered and the picker closed.
    void page.initlist();
    await person.tap('Ok');
    expect([person.alerts[0], (await person.dialog()).component]).toEqual([expect.stringContaining('location unavailable'), LocationPage]);
    await person.closeDialog({ reload: true });
    // Closing with `reload` has already started one more lookup, and this is another. Both fail
    // for want of a position, yet the count of alerts stays at one.
    await page.initlist();
    expect([person.alerts.length, page.search.loading, person.sees('alert')]).toEqual([1, false, false]);
  });

  it('keeps the newest search, and tells a failed one from an empty one', async () => {
    const { project, device } = await inTown();
    const page = device.make(ListPage);
    const answers: (() => void)[] = [];
    const list = device.db.list.bind(device.db);
    // Holds back the first answer alone, so that the older search ends after the newer one.
    vi.spyOn(device.db, 'list').mockImplementationOnce(async query => {
      const found = await list(query);
      return new Promise(resolve => answers.push(() => resolve(found)));
    });
    void Object.assign(page.search, { searchStr: 'pizza' }).searchlist();
    // Capitals and extra spaces must not matter. "cairns" has just the keyword "sushigo", so the
    // word "sushi" does not find it.
    await Object.assign(page.search, { searchStr: ' SUSHI  bar' }).searchlist();
    // Until the held query has stored its resolver, `answers[0]` is undefined and calling it
    // throws, which makes `waitFor` try again.
    await vi.waitFor(() => answers[0]());
    expect(ids(page.search.list)).toEqual(['sushi']);

    project.refuse('read', 'list');
    await Object.assign(page.search, { searchStr: 'pasta' }).searchlist();
    expect([page.search.loading, page.search.loadFailed]).toEqual([false, true]);
  });

  it('tells administrators which drivers are on duty, two of one name apart, and turns one off', async () => {
    const onDuty = { ondrive: true, position: north(2) };
    // The duty record holds no name. It comes from the user document with the same key, so two
    // drivers called Kim differ by uid alone.
    const drivers = { 'driver/a': onDuty, 'driver/b': onDuty, 'user/a': user({ name: 'Kim' }), 'user/b': user({ name: 'Kim' }) };
    const { device, person } = await inTown({ ...drivers, 'user/ada': user({ admin: true }) }, { uid: 'ada' });
    const page = device.make(ListPage);
    await page.initlist();
    await device.startSession();
    await vi.waitFor(() => expect([page.drivers.activeDrivers.length, page.drivers.deliveryAvailableArea]).toEqual([2, true]));
    // Driver b is turned off after the question is confirmed, and the one left must be a, not
    // merely some Kim.
    void page.drivers.driverOff('b');
    await person.tap('Ok');
    await vi.waitFor(() => expect(page.drivers.activeDrivers).toEqual([{ name: 'Kim', uid: 'a' }]));
  });

  it('counts no driver who has not been heard of for long', async () => {
    // `ondrive` is still true, but the last sign of life is 3,600,000 ms, one hour, old.
    const { device } = await inTown({ 'driver/a': { ondrive: true, position: north(2), lastupdate: stamp(Date.now() - 3_600_000) } });
    const page = device.make(ListPage);
    await page.initlist();
    await vi.waitFor(() => expect(page.drivers.deliveryAvailableArea).toBe(false));
  });

  it('finds the driver behind one whose phone has stored nonsense', async () => {
    // The nearer driver has text where a time belongs. That record must not hide the usable one 1
    // km further out.
    const drivers = [{ position: north(1), lastupdate: 'soon' }, { position: north(2) }];
    const { device } = await inTown(Object.fromEntries(drivers.map((driver, at) => [`driver/${at}`, { ondrive: true, ...driver }])));
    const page = device.make(ListPage);
    await page.initlist();
    await vi.waitFor(() => expect(page.drivers.deliveryAvailableArea).toBe(true));
  });

  it('offers namesakes within 100 km, and takes three requests in a minute', async () => {
    const { project, device, person } = await inTown();
    const page = device.make(ListPage);
    await page.initlist();
    // Punctuation and capitals are dropped before the search. Both "Sushi Go" shops match the
    // keyword, and the one 120 km away is then left out.
    await Object.assign(page.wishes, { storeinfo: 'Sushi-Go!' }).checkShopExist();
    expect(ids(page.wishes.maybelist)).toEqual(['sushi']);
    for (const storeinfo of ['A', 'B', 'C', 'D'])
      await Promise.all([Object.assign(page.wishes, { storeinfo }).sendstore(), page.wishes.sendstore()]);
    const wishes = await project.db.list({ collection: 'wishstore' });
    expect(wishes.map(({ data }) => data)).toMatchObject(Array(3).fill({ uid: null, lat: -27.47 }));
    // The refused name stays in the field, whereas a sent one is cleared.
    expect([person.toasts.at(-1), page.wishes.storeinfo]).toEqual(['Too many submition in short time.\nPlease try it later.', 'D']);
  });
});

describe('the location picker', () => {
  const saved = (address: string, range = 3) => ({ type: 'saved', address, lat: -27, lng: 153, range });

  it('confirms a typed address only with its own coordinates', async () => {
    const { device, gv } = await inTown({}, { stored: { locsetting: saved('Home') } });
    const page = device.make(LocationPage);
    await page.ngOnInit();
    page.typeAddress('700 Hay');
    await page.getLoc();
    // Typing must drop the place found for "700 Hay" at once, or the new text could be confirmed
    // with the old coordinates.
    page.typeAddress('nowhere at all');
    expect(page.place).toBeUndefined();
    await page.getLoc();
    expect([page.place, page.notFound]).toEqual([undefined, true]);

    page.typeAddress('200 Collins');
    await page.getLoc();
    page.takeOffer();
    // Called twice without waiting, and checked in the same turn: the address must be saved before
    // the first pause, and saved once.
    void page.setloc();
    void page.setloc();
    expect(gv.loclist).toMatchObject([{ type: 'saved', address: expect.stringContaining('Melbourne'), lat: -37.815 }]);

    // Confirmed without `getLoc`, so `setloc` has to look the address up itself. A longitude near
    // 115.8 shows that it did not reuse the place in Melbourne.
    page.typeAddress('700 Hay');
    await page.setloc();
    expect(gv.locsetting).toMatchObject({ address: '700 Hay', lng: expect.closeTo(115.8, 0) });
  });

  it('keeps its mark on the chosen address while others are removed', async () => {
    const { device } = await inTown({}, { stored: { locsetting: saved('B'), loclist: [saved('A'), saved('B'), saved('C', 9)] } });
    const page = device.make(LocationPage);
    await page.ngOnInit();
    // Rows are named by their index. Removing row 0 moves C from `saved_2` to `saved_1`, and the
    // mark has to move with it. Once C itself is removed, the range falls back to 6.
    page.chooseRow('saved_2');
    page.removesavedloc(0);
    expect([page.type, page.place?.address, page.range]).toEqual(['saved_1', 'C', 9]);
    page.removesavedloc(1);
    expect([page.type, page.place, page.range]).toEqual([null, undefined, 6]);
  });

  // Each row gives the button tapped, the order type afterwards and the number of cart entries
  // left.
  it.each([
    ['No', 'pickup', 1],
    ['Yes, please', 'dinein', 0],
  ])('asks before another order type empties the cart: %s', async (answer, type, entries) => {
    const { device, gv, person } = await inTown();
    Object.assign(gv, { pickup: 'pickup', cart: [{ shopkey: 'pizza', item: [line()] }] });
    void device.make(LocationPage).changeOrdertype('dinein');
    await person.tap(answer);
    expect([gv.pickup, gv.cart.length]).toEqual([type, entries]);
  });
});
