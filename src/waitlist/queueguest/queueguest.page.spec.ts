/*
 * Tests the guest's side of the waitlist: the reckoning of placeInLine() on fixed dates, the
 * status page, and the QR link with the form that it opens. The page tests call the lifecycle
 * hooks themselves, change stored entries through the project's own database, and poll until the
 * page has caught up.
 */
import { describe, expect, it } from 'vitest';
import type { PlaceInLine, WaitingStatus } from '#records';
import { deviceOn, stamp, type TestProject } from '#testing';
import { dinerWith, hostOn, hours, routeWith, waiting } from '../diner.fixture';
import { QueuesystemQrCreatePage } from '../queuesystem-qr-create/queuesystem-qr-create.page';
import { QueuesystemQrPage } from '../queuesystem-qr/queuesystem-qr.page';
import { placeInLine } from './place';
import { QueueguestPage } from './queueguest.page';

/**
 * Entering is called by hand because the page starts to watch its entry there and not in its
 * constructor.
 */
async function openStatus(project: TestProject, doc: string) {
  const device = await deviceOn(project);
  const page = device.make(QueueguestPage, {}, routeWith({ doc }));
  page.ionViewWillEnter();
  return { device, page, person: device.person };
}

describe("a guest's place", () => {
  function party(number: number, time: string, status: WaitingStatus = 'wait'): PlaceInLine {
    return { number, status, createdate: stamp(`2026-03-${time}`) };
  }
  // The numbers start again at midnight: 1 came twenty minutes after 41. Of the others, 40 has
  // been called and 39 is seated.
  const parties = [party(1, '05T00:10'), party(41, '04T23:50'), party(40, '04T23:40', 'call'), party(39, '04T23:30', 'confirm')];

  // A row holds the hours, the index of the guest's own party in the list above, the time of
  // looking, and the expected place and last number seated. In the first row the own party is 1.
  // The parties 41 and 40 lie outside its business day, so they are compared by time and count as
  // ahead, which with the party itself makes 3; 39 is seated and shows up only as the last number.
  it.each([
    ['counts those before midnight, whose numbers are higher', 'PM 5:00~AM 2:00', 0, '05T00:30', 3, '39'],
    ['does not count those after midnight, whose numbers are lower', 'PM 5:00~AM 2:00', 1, '05T00:30', 2, '39'],
    ['is there for a party that came outside the hours', 'AM 9:00~PM 2:00', 1, '04T23:55', 2, '39'],
    ['is gone on a later day', 'PM 5:00~AM 2:00', 1, '06T12:00', 0, ''],
    ['is not told on a day without hours', 'Closed', 1, '04T23:55', 0, ''],
  ])('%s', (_why, text, own, now, waitTeam, lastServing) =>
    expect(placeInLine(parties[own], parties, { openhours: hours(text) }, new Date(`2026-03-${now}`))).toEqual({ waitTeam, lastServing }),
  );

  it('outlasts midnight in a shop that never closes', () => {
    // Both came before 23:00, when the hour of grace ahead of the new day's opening begins, so
    // their place has to come from the calling period. The 2 are the guest and party 37: 41 and 40
    // have higher numbers, 39 is seated, and 1 came later.
    const [long, longer] = [party(38, '04T22:30'), party(37, '04T22:20')];
    const shop = { openhours: hours('AM 0:00~AM 12:00') };
    expect(placeInLine(long, [...parties, long, longer], shop, new Date('2026-03-05T00:30')).waitTeam).toBe(2);
  });
});

describe('the status page', () => {
  it('catches up by itself after the network was away', async () => {
    const project = await dinerWith({}, {}, waiting(4));
    const { device, page } = await openStatus(project, 'p3');
    await expect.poll(() => page.waitTeam + page.waitTeamUnit).toBe('3rd');
    await device.shell.setConnected(false);
    // Written while the guest's device is offline, so the page cannot learn of it before the
    // connection is back.
    await project.db.update('waitinglist/p1', { status: 'confirm' });
    await device.shell.setConnected(true);
    // Waking the app is what makes the page renew its connection.
    device.shell.pause();
    device.shell.resume();
    await expect.poll(() => [page.waitTeam + page.waitTeamUnit, page.lastServing]).toEqual(['2nd', '01']);
  });

  it('does not cancel a party that was seated while the question was open', async () => {
    const project = await dinerWith({}, {}, waiting(1));
    const { page, person } = await openStatus(project, 'p1');
    // Not awaited yet, as the entry has to change while the dialog is open. changeEntry() then
    // finds 'confirm' where it needs 'wait' and writes nothing.
    const cancelling = page.onCancel();
    await project.db.update('waitinglist/p1', { status: 'confirm' });
    await person.tap('Confirm');
    await cancelling;
    expect(await project.db.get('waitinglist/p1')).toMatchObject({ status: 'confirm' });
  });

  // The first is a well-formed id without an entry; the slash in the second is turned away before
  // the database is asked.
  it.each(['guessed', 'a/b'])('leads home from the unknown id %s', async id => {
    const { device, person } = await openStatus(await dinerWith(), id);
    await expect.poll(() => [person.toasts, device.navigation.visited]).toEqual([['No matched waiting found'], ['/home']]);
  });
});

describe('the QR code', () => {
  it('has one link, however often its page is opened', async () => {
    // This link has no type, so the page's query passes over it and the first load() has to make
    // one. The second load() must then find that one.
    const project = await dinerWith({}, {}, { 'qrlink/qw': { shopkey: 'diner', do: '1' } });
    const host = await hostOn(project);
    const page = host.make(QueuesystemQrCreatePage);
    await Promise.all([page.load(), host.person.tap('OK')]);
    await page.load();
    const links = await project.db.list({ collection: 'qrlink', where: [['type', '==', 'queuesystem-qr']] });
    expect(links.map(({ id }) => `/queuesystem-qr/${id}`)).toEqual([new URL(page.address).pathname]);
  });

  it('opens a form that follows the line again when the guest comes back to it', async () => {
    const project = await dinerWith({}, {}, waiting(2));
    const page = (await deviceOn(project)).make(QueuesystemQrPage, {}, routeWith({ qrkey: 'qw' }));
    page.ionViewWillEnter();
    // With the fixture's interval of 10, two waiting parties give 30 minutes, and one gives 20
    // after p1 is called. The last number stays 2, because a called party keeps its number.
    await expect.poll(() => [page.waitTeam, page.estimate]).toEqual([2, 30]);
    page.ionViewWillLeave();
    await project.db.update('waitinglist/p1', { status: 'call' });
    page.ionViewWillEnter();
    await expect.poll(() => [page.waitTeam, page.estimate, page.waitNumber]).toEqual([1, 20, 2]);
  });
});
