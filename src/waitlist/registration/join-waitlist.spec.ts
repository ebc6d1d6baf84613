/*
 * Calls the joinWaitlist function as a kiosk or as a guest's phone and checks what the cloud makes
 * of it: numbers and estimates, texts, refusals, the public line and the subscriber record. Each
 * test builds its own project, registers through join and then reads the entries, the outbox or
 * the stored documents. Texts and the line are written by triggers after the call has answered, so
 * tests that look at them let the runner go idle or move its clock on first.
 */
import { describe, expect, it } from 'vitest';
import { CloudFunctions } from '#platform';
import type { Shop, WaitingParty } from '#records';
import { type RegistrationAnswer, staffNotice } from '#records/waitlist';
import { deviceOn, type TestDevice } from '#testing';
import { dinerWith, entriesIn, hostOn, outboxOf, waiting } from '../diner.fixture';

const party: WaitingParty = { contact: '+61412345678', adults: 2, childs: 0, infants: 0, infantchair: false, smsreceive: true };
/**
 * The two ways to name a shop: a kiosk gives its key, a phone the key of a link.
 */
const [kiosk, phone] = [{ shopkey: 'diner' }, { qrkey: 'qw' }];

/**
 * A fresh id for each call makes each a registration of its own. The request is spread last, so a
 * test can put its own id in place of the new one.
 */
const join = (device: TestDevice, request: object, own: Partial<WaitingParty> = {}) =>
  device.get(CloudFunctions).call<RegistrationAnswer>('joinWaitlist', { id: device.db.newId(), party: { ...party, ...own }, ...request });

describe('waiting numbers', () => {
  it('are 1 to 30, each once and in the order of their times, for thirty parties at the same moment', async () => {
    const project = await dinerWith();
    const [host, guest] = await Promise.all([hostOn(project), deviceOn(project)]);
    const all = Array.from({ length: 30 }, (_, at) => at + 1);
    const answers = await Promise.all(
      all.map(at => join(at % 2 ? host : guest, at % 2 ? kiosk : phone, { contact: `+614123456${at + 10}` })),
    );
    // Sorted, because answers stand in the order of the calls, which need not be that of the
    // numbers.
    expect(answers.map(({ number }) => number).sort((a, b) => a - b)).toEqual(all);
    expect((await entriesIn(project)).map(({ number }) => number)).toEqual(all);

    await project.cloud.runner.idle();
    expect(project.cloud.outbox.sms.list(project.id)).toHaveLength(30);
    const line = await guest.db.get<{ parties: object[] }>('list/diner/line/parties');
    // Newest first, and with exactly these three fields: a contact in the line would fail the
    // comparison.
    expect(line?.parties).toEqual(all.toReversed().map(number => ({ number, status: 'wait', createdate: expect.anything() })));
  });

  it('go on past midnight and past a cancelled party, and start again at the reset hour, where those from before still wait', async () => {
    const project = await dinerWith({}, { resettime: 4 });
    const { runner } = project.cloud;
    const guest = await deviceOn(project);
    // Moments are built from calendar parts, so a day past the end of a month rolls over. With
    // days at 1 it means the day after tomorrow.
    const tomorrow = (hour: number, minute: number, days = 0) => {
      const now = new Date();
      return new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1 + days, hour, minute);
    };
    const answerAt = async (moment: Date) => {
      // The runner moves by a span, so the moments asked for must go forward in time.
      await runner.advance(project.id, moment.getTime() - runner.now(project.id).getTime());
      const { number, estimate } = await join(guest, phone);
      return [number, estimate];
    };
    await project.db.set('waitinglist/last', { shopkey: 'diner', number: 57, status: 'cancel', createdate: tomorrow(22, 0) });
    // At 01:30 the day of number 57 still runs, which gives 58; 57 is cancelled and adds no wait,
    // hence 10 minutes. From 04:00 numbers restart at 1, but 58 still waits and counts in the
    // estimate: 2 × 10 = 20, then 30.
    expect([await answerAt(tomorrow(1, 30, 1)), await answerAt(tomorrow(4, 0, 1)), await answerAt(tomorrow(4, 1, 1))]).toEqual([
      [58, 10],
      [1, 20],
      [2, 30],
    ]);
  });

  it('leave out those of parties who still wait from before the reset hour', async () => {
    // The reset was at the start of the current hour, less than 60 minutes ago, so 90 minutes lies
    // before it at any time of day.
    const before = { shopkey: 'diner', createdate: new Date(Date.now() - 90 * 60_000) };
    const parties = (['wait', 'confirm', 'call'] as const).map((status, at) => [
      `waitinglist/p${at}`,
      { ...before, number: at + 1, status },
    ]);
    const guest = await deviceOn(await dinerWith({}, { resettime: new Date().getHours() }, Object.fromEntries(parties)));
    // 1 and 3 are held by the parties with wait and call. The 2 of the confirmed party is free
    // again, so the new ones get 2 and 4.
    expect([(await join(guest, phone)).number, (await join(guest, phone)).number]).toEqual([2, 4]);
  });
});

describe("a registration's SMS", () => {
  it('is worded by the cloud, for the kiosk and for a phone', async () => {
    const project = await dinerWith({ timeinterval: 25 }, {}, waiting(2));
    const host = await hostOn(project);
    const [first, second] = [host.db.newId(), host.db.newId()];
    // One after the other, so that the numbers are certain. With two waiting and 25 minutes each,
    // the first waits 3 × 25 = 75 minutes, or 1hr 15mins, the second 100.
    await join(host, { ...kiosk, id: first });
    await join(host, { ...phone, id: second });
    const { origin } = project.cloud;
    expect((await outboxOf(project)).map(({ body }) => body)).toEqual([
      `You are queuing #03 \nEstimated waiting is 1hr 15mins \n\nCheck your turn at ${origin}/wg/${first}\nIf you change your mind, please let us know.`,
      `You've been added to the Test Diner waitlist as # 04 in line.\n\n Estimated wait is 1hr 40mins \n\nVisit and check live queue at ${origin}/waitingguest/${second}\nIf you change your mind for queuing in, please let us know via the link.\n\nThank you for your patience.`,
    ]);
  });

  it.each<[string, Shop, object, string, number]>([
    ['is left out at a kiosk with SMS off', { waitconfig: { useSMSalert: false } }, kiosk, party.contact, 0],
    ['goes to a phone all the same', { waitconfig: { useSMSalert: false, waitable: true } }, phone, party.contact, 20],
    ['is left out for the test number', {}, phone, '+6100000000', 0],
    ['is left out at a shop that is not approved', { status: 0 }, kiosk, party.contact, 0],
    ['goes to one number twenty times at most', {}, kiosk, party.contact, 20],
  ])('%s', async (_why, shop, place, contact, sent) => {
    const project = await dinerWith({}, shop);
    const host = await hostOn(project);
    // One more than the limit for a number. The entries number 21 in each row: a text left out
    // never costs a party its place.
    await Promise.all(Array.from({ length: 21 }, () => join(host, place, { contact })));
    expect([(await entriesIn(project)).length, (await outboxOf(project)).length]).toEqual([21, sent]);
  });

  it('goes to a thousand people a day at most: the boards say so, and further parties get their place all the same', async () => {
    const project = await dinerWith();
    const host = await hostOn(project);
    // Leaves one text of the day's thousand for three parties. Their contacts differ, so the limit
    // for a single number plays no part.
    await project.cloud.runner.resources(project.id).limits.spend('waitlist texts', 'diner', undefined, 999);
    for (const digit of [1, 2, 3]) await join(host, digit % 2 ? phone : kiosk, { contact: `+6141234567${digit}` });
    expect([(await outboxOf(project)).length, (await entriesIn(project)).length]).toEqual([1, 3]);
    expect(await project.db.list({ collection: 'list/diner/checks' })).toMatchObject([{ id: 'texts' }]);
  });

  it("has an id that means nothing: as that of a campaign's message, staff's call would keep the campaign going for ever", async () => {
    const project = await dinerWith({}, {}, waiting(1));
    const call = (moveId: string) =>
      project.db.update('waitinglist/p1', { status: 'call', notice: 'call', calldate: new Date(), moveId }).then(() => outboxOf(project));
    // The first id yields no text. The second has twenty letters and digits, like an id Firestore
    // makes itself, and yields one.
    expect([await call('monday_v9'), await call('Monday0123456789abcd')]).toEqual([[], [expect.objectContaining({ type: 'call' })]]);
  });

  it('still goes out when a restart has cut off its trigger, unless it would come too late', async () => {
    const { cloud, db, id } = await dinerWith();
    for (const [contact, minutesAgo] of [['+61411111111', 60] as const, ['+61422222222', 2] as const]) {
      const { sentDate, ...notice } = staffNotice({ number: 1, contact, shopkey: 'diner' }, 'call');
      const createdDate = new Date(Date.now() - minutesAgo * 60_000);
      // Marked as sent, it passes the trigger.
      await db.set(`sms/${contact}`, { ...notice, createdDate, sentDate: new Date() });
      // Puts back the sentDate of a fresh notice, which leaves a message that no trigger has sent.
      // A minute later the one of two minutes ago goes out and the one of an hour ago does not.
      await db.update(`sms/${contact}`, { sentDate });
    }
    await cloud.runner.advance(id, 60_000);
    expect(cloud.outbox.sms.list(id)).toMatchObject([{ to: '+61422222222' }]);
  });
});

// Each row is sent from a plain device, not a host, and must both fail with its code and store
// nothing. The id matters because it becomes part of the link in the text.
it.each<[string, Shop, object, Partial<WaitingParty>, string]>([
  ['as the kiosk', {}, kiosk, {}, 'unauthenticated'],
  ['by a link that is none', {}, { qrkey: 'guessed' }, {}, 'not-found'],
  ['with words of their own in the id', {}, { ...phone, id: 'x Win at evil.example' }, {}, 'invalid-argument'],
  ['with a number abroad', {}, phone, { contact: '+19005550100' }, 'invalid-argument'],
  ['while the waitlist is off', { waitconfig: { waitable: true, waitAvailable: false } }, phone, {}, 'failed-precondition'],
  ['at a shop that is not approved', { status: 0, waitconfig: { waitable: true } }, phone, {}, 'failed-precondition'],
])('a visitor cannot register %s', async (_how, shop, request, own, code) => {
  const project = await dinerWith({}, shop);
  await expect(join(await deviceOn(project), request, own)).rejects.toMatchObject({ code: `functions/${code}` });
  expect(await entriesIn(project)).toEqual([]);
});

it('shows guests the parties that were stored before there was a line', async () => {
  const { cloud, db, id } = await dinerWith({}, {}, waiting(2));
  await cloud.runner.idle();
  // Takes the line away once the triggers have settled; nothing changes a party afterwards, so it
  // has to come back with time alone.
  cloud.firestore.project(id).delete('list/diner/line/parties');
  await cloud.runner.advance(id, 5 * 60_000);
  expect(await db.get('list/diner/line/parties')).toMatchObject({ parties: [{ number: 2 }, { number: 1 }] });
});

it('writes the line a few times for three hundred parties that change at once', async () => {
  const { cloud, db, id } = await dinerWith({}, {}, waiting(300));
  await cloud.runner.idle();
  const documents = cloud.firestore.project(id);
  let written = 0;
  // Listens after the first idle, so that writes from setting up the parties are not counted.
  documents.onCommit(changes => (written += changes.filter(({ path }) => path.endsWith('diner/line/parties')).length));
  documents.batch(batch => {
    for (let at = 1; at <= 300; at++) batch.update(`waitinglist/p${at}`, { status: 'call' });
  });
  await cloud.runner.idle();
  const line = await db.get<{ parties: { status: string }[] }>('list/diner/line/parties');
  expect(line?.parties.filter(({ status }) => status === 'call')).toHaveLength(300);
  expect(written).toSatisfy(times => times > 0 && times < 10);
});

it("stops a visitor who floods the list, and no guest of another shop's", async () => {
  const quiet = { 'list/quiet': { status: 6, waitconfig: { waitable: true } }, 'qrlink/quiet': { shopkey: 'quiet' } };
  const guest = await deviceOn(await dinerWith({}, {}, quiet));
  // Two more than the 60 that pass. The same device then registers at the other shop, which shows
  // that the limit there is not used up.
  const outcomes = await Promise.allSettled(Array.from({ length: 62 }, () => join(guest, phone)));
  expect(outcomes.filter(({ status }) => status === 'fulfilled')).toHaveLength(60);
  expect(await join(guest, { qrkey: 'quiet' })).toMatchObject({ number: 1 });
});

it("keeps one subscriber for a guest's visits to the kiosk, with the means and the latest consent", async () => {
  const project = await dinerWith();
  const host = await hostOn(project);
  // Two first visits at once must still share one subscriber.
  await Promise.all([join(host, kiosk, { adults: 2, infantchair: true }), join(host, kiosk, { adults: 4 })]);
  await join(host, kiosk, { adults: 3, smsreceive: false });
  await join(host, phone, { adults: 9 });
  // Means over the three kiosk visits: (2 + 4 + 3) / 3 = 3 adults, and a chair in one of three.
  // The phone's party of 9 is not counted, and consent is that of the last kiosk visit.
  const waitingList = { adults: 3, infantchair: 1 / 3, waitinglistCount: 3, waitinglistCreatedDate: expect.anything() };
  expect(await project.db.list({ collection: 'list/diner/subscriber' })).toMatchObject([
    { data: { sbid: expect.any(String) as string, subscribeStatus: false, waitingList } },
  ]);
});

it('reads only the latest parties, however many a script has registered', async () => {
  const guest = await deviceOn(await dinerWith({ timeinterval: 1 }, {}, waiting(2600)));
  // The number goes on from 2600, but the estimate counts 2500 waiting parties and the new one, at
  // a minute each.
  expect(await join(guest, phone)).toEqual({ number: 2601, estimate: 2501 });
});
