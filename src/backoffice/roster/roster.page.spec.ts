/*
 * Drives whole roster pages against a test project, one device for each person, and checks what is
 * stored and what people are told. `open` starts a page and returns handles to act on it and look
 * at it, while `recordsIn` reads the database directly, past the pages. Several cases stage a
 * race, with two people acting at once or the data changing while a dialog is open. Pages follow
 * the database with a delay, so what they show is mostly polled for.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { CloudFunctions } from '#platform';
import { addDays, dateAfter, dateIn, midnightOf, momentOf, toDate } from '#records';
import { type RosterRecord, rosterPath, shiftsOf, timeOn } from '#records/roster';
import { deviceOn, listeningPrinter, plainText, type TestProject } from '#testing';
import { cafeWith } from '../team.fixture';
import { RosterPage } from './roster.page';

/**
 * Read once as the file loads, so the cases share one day.
 */
const today = midnightOf(new Date());
/**
 * Takes fractions and hours past midnight: `hour(9.5)` is 9:30, and `hour(26)` is 2:00 on the next
 * day.
 */
const hour = (hours: number) => timeOn({}, today, hours * 60);
const recordsIn = async (project: TestProject) =>
  (await project.db.list({ collection: rosterPath('cafe') })).map(({ data }) => data as RosterRecord);

/**
 * Returns once the members are in. Records come from a query of their own and may still be on
 * their way, which is why `record` polls for them.
 */
async function open(project: TestProject, uid: string) {
  const device = await deviceOn(project, { uid, session: true });
  const page = device.make(RosterPage);
  page.ngOnInit();
  await expect.poll(() => page.records.loading).toBe(false);
  const { person } = device;
  return {
    device,
    page,
    person,
    // The `!` hides a missing member from the compiler; an unknown id fails only where the result
    // is used.
    member: (id: string) => page.records.memberList.find(({ uid }) => uid === id)!,
    // Rows that the viewer may not see are still in the grid, hence the filter.
    visible: () => page.records.grid!.rows.filter(row => row.visible).map(row => row.member.name),
    told: () => plainText(person.saw('loading').at(-1)?.message),
    record: async () => {
      await expect.poll(() => page.records.attenderList.length).toBeGreaterThan(0);
      return page.records.attenderList[0];
    },
    // The caller has already started `asking`, so its dialog is on the way when the steps begin. A
    // string taps a button, an object fills in fields. The promise is awaited last because it
    // waits for those answers itself.
    async answer(asking: Promise<unknown>, ...steps: (string | Record<string, string>)[]) {
      for (const step of steps) await (typeof step === 'string' ? person.tap(step) : person.fill(step));
      await asking;
    },
  };
}

/**
 * `secondsOld` backdates the code; the cases below use 61 for one that has run out.
 */
async function newCode(project: TestProject, id: string, secondsOld = 0) {
  const createdDate = new Date(Date.now() - secondsOld * 1000);
  await project.db.set(`list/cafe/QRcode/${id}`, { createdBy: { uid: 'olive' }, createdDate, expired: null, scannedBy: [] });
  return id;
}

it('keeps both shifts when two managers begin the same day at once, and pastes a copy once', async () => {
  const project = await cafeWith();
  const [olive, max] = await Promise.all([open(project, 'olive'), open(project, 'max')]);
  // Started here but answered only inside the `Promise.all`, so that both managers are at work on
  // a day that has no record yet.
  const picking = max.page.shifts.addhours(max.member('sam'), today);
  await Promise.all([
    olive.answer(olive.page.shifts.typeshift(olive.member('sam'), today), { start: '2200', end: '0200' }, 'Done'),
    max.person.pick('AM 9:00', 'PM 12:30').then(() => picking),
  ]);
  // As when the answer to a write is lost, and it is made again.
  await max.answer(max.page.shifts.typeshift(max.member('sam'), today), { start: '2200', end: '0200' }, 'Done');
  // Both first writes must meet in one record, since its id is made from the member and the day.
  // The night shift was entered twice and must appear once.
  const [record, ...others] = await recordsIn(project);
  expect(others).toEqual([]);
  expect(shiftsOf(record).map(({ time }) => time)).toEqual(['AM 9:00 ~ PM 12:30', 'PM 10:00 ~ AM 2:00']);
  // The record spans its shifts: it starts with the earlier one at 9:00 and ends with the night
  // shift, at 2:00 the next day, which is hour 26.
  expect([toDate(record.rosterStart), toDate(record.rosterEnd)]).toEqual([hour(9), hour(26)]);

  // The copy goes to Kim with the first `timeManage`. The call for Max then finds no copy left to
  // paste and opens a dialog, and cancelling that stores nothing.
  await olive.answer(olive.page.shifts.editRoster(await olive.record(), shiftsOf(record)[0]), 'Copy');
  await olive.page.shifts.timeManage(olive.member('kim'), today);
  await olive.answer(olive.page.shifts.timeManage(olive.member('max'), today), 'Cancel');
  expect((await recordsIn(project)).map(({ uid }) => uid).sort()).toEqual(['kim', 'sam']);
});

it("plans and corrects a night by the shop's clock, on a device in another zone", async () => {
  const shop = { timeZoneId: 'Australia/Perth' };
  const project = await cafeWith({}, shop);
  const { page, member, answer, record } = await open(project, 'olive');
  // Taken from the page and not from `today`, because the date in Perth may differ from the one on
  // the device.
  const day = midnightOf(page.session.today);
  await answer(page.shifts.typeshift(member('sam'), day), { start: '2200', end: '0200' }, 'Done');
  await answer(page.workedHours.typeWorkedHours(member('sam'), day, await record()), { start: '2155', end: '0210' }, 'Done');

  const tonight = dateIn(shop, new Date());
  // Two functions that turn a time into a moment on the shop's clock, one for tonight's date and
  // one for the day after, where the shift ends.
  const [evening, night] = [tonight, dateAfter(tonight, 1)].map(date => (time: string) => momentOf(shop, `${date}T${time}`));
  const [{ rosterStart, rosterEnd, attendedDate, finishedDate }] = await recordsIn(project);
  const times = [rosterStart, rosterEnd, attendedDate, finishedDate].map(time => toDate(time));
  // The typed start of work pulls `rosterStart` from 22:00 to 21:55, while the planned end stays
  // at 02:00.
  expect(times).toEqual([evening('21:55'), night('02:00'), evening('21:55'), night('02:10')]);
  // Indexing the cells by weekday relies on a week that starts on Sunday.
  await expect
    .poll(() => page.records.grid?.rows.flatMap(row => row.cells[day.getDay()].map(({ work }) => work?.times)))
    .toEqual(['*PM 9:55 ~ AM 2:10']);
});

it.each(['Brisbane', 'Perth'])(
  'plans and corrects the night on which a device in Sydney skips an hour by the clock of a shop in %s',
  async city => {
    // Sydney's clocks jump from 2:00 to 3:00 on 3 October 2027, so the planned end of 02:30 does
    // not exist on this device. Neither shop's city changes its clocks. The zone applies to the
    // whole process and has to be undone afterwards.
    vi.stubEnv('TZ', 'Australia/Sydney');
    onTestFinished(() => void vi.unstubAllEnvs());
    const shop = { timeZoneId: `Australia/${city}` };
    const project = await cafeWith({}, shop);
    const { page, member, answer, record } = await open(project, 'olive');
    // Month 9 is October. The day is a Saturday, hence column 6 further down.
    const day = new Date(2027, 9, 2);
    page.dates.showWeekOf(day);
    await answer(page.shifts.typeshift(member('sam'), day), { start: '2200', end: '0230' }, 'Done');
    await answer(page.workedHours.typeWorkedHours(member('sam'), day, await record()), { start: '2155', end: '0310' }, 'Done');

    const evening = (time: string) => momentOf(shop, `2027-10-02T${time}`);
    const night = (time: string) => momentOf(shop, `2027-10-03T${time}`);
    const [{ rosterStart, rosterEnd, attendedDate, finishedDate }] = await recordsIn(project);
    const times = [rosterStart, rosterEnd, attendedDate, finishedDate].map(time => toDate(time));
    expect(times).toEqual([evening('21:55'), night('02:30'), evening('21:55'), night('03:10')]);
    await expect
      .poll(() => page.records.grid?.rows.flatMap(row => row.cells[6].map(({ work }) => work?.times)))
      .toEqual(['*PM 9:55 ~ AM 3:10']);
    const sam = page.records.grid?.rows.find(row => row.member.uid === 'sam');
    // The rostered total follows the shift itself, 22:00 to 02:30, and not the earlier
    // `rosterStart`. Worked time runs from 21:55 to 03:10, which is 5h 15m. Reckoning by the
    // device's clock would lose the skipped hour.
    expect([sam?.rostered, sam?.worked].flat().map(line => line?.value)).toEqual(['Sat 4h 30m', 'Sat 5h 15m']);
  },
);

it('leaves no shift of the week before in a week without any', async () => {
  const project = await cafeWith({ 'list/cafe/Roster/a': { uid: 'sam', rosterStart: hour(9), rosterArr: ['AM 9:00 ~ PM 5:00'] } });
  const { page, record } = await open(project, 'max');
  // Waits for this week's shift to be on the page; without it, an empty next week would prove
  // nothing.
  await record();
  page.dates.nextweek();
  // While `awaited` is set, the rows are those of the former week, so the cells are read only
  // afterwards.
  await expect.poll(() => page.records.grid?.awaited).toBeFalsy();
  expect(page.records.grid?.rows.flatMap(({ cells }) => cells.flat())).toEqual([]);
});

it('loses no finish that is scanned while a manager edits the day', async () => {
  const path = 'list/cafe/Roster/a';
  const project = await cafeWith({
    [path]: { uid: 'sam', rosterStart: hour(9), rosterArr: ['AM 9:00 ~ PM 5:00'], attendedDate: hour(9.5) },
  });
  const { page, member, answer, record } = await open(project, 'max');
  // Keeps the record as it was before the scan, so that the deletion below starts from an outdated
  // copy.
  const shown = await record();
  const typing = page.workedHours.typeWorkedHours(member('sam'), today);
  // The finish arrives while the dialog is open. The manager fills in a start only, and the change
  // must be applied to the record as stored by then, not to the one the dialog opened with.
  await project.db.update(path, { finishedDate: hour(17) });
  await answer(typing, { start: '9:15' }, 'Done');
  await answer(page.shifts.editRoster(shown, shiftsOf(shown)[0]), 'Delete');

  const [stored] = await recordsIn(project);
  // 9:15 is hour 9.25. The start of the record moves along with the corrected start of work.
  expect([stored.rosterStart, stored.attendedDate, stored.finishedDate].map(time => toDate(time))).toEqual([
    hour(9.25),
    hour(9.25),
    hour(17),
  ]);
  // The record outlives its only shift because it still holds worked hours.
  expect(stored).toMatchObject({ rosterArr: [], modified: true });
});

it('tells no failure of a deletion that worked, when the answer is lost and the SDK asks again', async () => {
  const rosterArr = ['AM 9:00 ~ PM 1:00', 'PM 2:00 ~ PM 5:00'];
  const project = await cafeWith({ 'list/cafe/Roster/a': { uid: 'sam', rosterStart: hour(9), rosterArr, attendedDate: hour(9) } });
  const { device, page, person, answer, record } = await open(project, 'max');
  const transaction = device.db.transaction.bind(device.db);
  // Runs the work of each transaction twice, so the second pass meets data that the first has
  // already changed.
  vi.spyOn(device.db, 'transaction').mockImplementation(async work => {
    await transaction(work);
    return transaction(work);
  });
  const shown = await record();
  for (const shift of shiftsOf(shown)) await answer(page.shifts.editRoster(shown, shift), 'Delete');
  expect(await recordsIn(project)).toMatchObject([{ rosterArr: [] }]);
  // No shifts are left by now, so taking away the hours removes the whole record. The second pass
  // finds nothing there and must count that as done, without a toast.
  await answer(page.workedHours.deleteWorkHour(shown), 'Delete');
  expect([await recordsIn(project), person.toasts]).toEqual([[], []]);
});

it('lists members by part, with those of a removed part and those who have left, and sends staff only their own', async () => {
  // Gives each person an hour of finished work, stored under the uid as name, by which a row built
  // from the record alone can be told from a member's.
  const worked = (uid: string) => ({ uid, name: uid, rosterStart: hour(9), attendedDate: hour(9), finishedDate: hour(10) });
  const project = await cafeWith(Object.fromEntries(['sam', 'kim', 'hal', 'gone'].map(uid => [`list/cafe/Roster/${uid}`, worked(uid)])));
  const [olive, sam] = await Promise.all([open(project, 'olive'), open(project, 'sam')]);
  // 'gone' is listed under the name in the record, whereas Hal gets no visible row although he has
  // one too.
  await expect.poll(olive.visible).toEqual(['Kim', 'Olive', 'Max', 'Sam', 'gone']);
  // A divider stands only where a new group begins; the third row continues the group of the
  // second.
  expect(olive.page.records.grid?.rows.map(row => row.divider).slice(0, 3)).toEqual(['Bar', 'Member', undefined]);
  await sam.record();
  // Kim is in Sam's member list, but without a wage, and the one record that reached Sam's page is
  // his own.
  expect([sam.visible(), sam.page.records.attenderList.length, sam.member('kim').wage]).toEqual([['Sam'], 1, undefined]);

  // Sharing the shifts opens the rows of the others to Sam while he is looking, but not their
  // attendance: only his own row has a block with `work`.
  await olive.page.settings.share('memberCheckOtherShift', true);
  await expect.poll(sam.visible).toEqual(olive.visible());
  expect(sam.page.records.grid?.rows.filter(row => row.cells.flat().some(block => block.work)).map(row => row.member.name)).toEqual([
    'Sam',
  ]);
});

it('lets staff enter a break that fits into their hours, shorten it, and take the hours back', async () => {
  const planned = { uid: 'sam', rosterStart: hour(9), rosterArr: ['AM 9:00 ~ PM 5:00'] };
  const scanned = { ...planned, attendedDate: hour(9), finishedDate: hour(11) };
  const project = await cafeWith({ 'list/cafe/Roster/a': scanned });
  const { page, person, answer, record } = await open(project, 'sam');
  // One dialog takes three attempts, since a refused entry leaves it open. The work lasted from
  // 9:00 to 11:00, so a break of 2 hours, as long as the work itself, is refused; 1 hour 10
  // minutes fits.
  await answer(
    page.workedHours.addBreakTime(await record()),
    { hours: '2' },
    'Confirm',
    { hours: '-1' },
    'Confirm',
    { hours: '1', mins: '10' },
    'Confirm',
  );
  expect(person.toasts).toEqual(['Break time cannot exceed worked hours', 'Break time cannot be negative']);
  expect(await recordsIn(project)).toMatchObject([{ break_hours: 1, break_mins: 10 }]);
  // The next dialog is opened with the page's record, so the first break has to reach the page
  // before it can be shortened.
  await expect.poll(async () => (await record()).break_hours).toBe(1);
  await answer(page.workedHours.addBreakTime(await record()), { hours: '0', mins: '30' }, 'Confirm');
  expect(await recordsIn(project)).toMatchObject([{ break_hours: 0, break_mins: 30 }]);
  await answer(page.workedHours.deleteWorkHour(await record()), 'Delete');
  // Compares the field names: the times and the break must be removed from the record, not merely
  // blanked, so that only the plan remains.
  expect(Object.keys((await recordsIn(project))[0]).sort()).toEqual(Object.keys(planned).sort());
});

it('takes a code once when two scan it at the same moment, and shows who it was', async () => {
  const project = await cafeWith();
  const [olive, sam, kim] = await Promise.all(['olive', 'sam', 'kim'].map(uid => open(project, uid)));
  await olive.answer(olive.page.codes.createQRcode(), 'OK');
  // A second code right after the first is turned down with a toast.
  await olive.page.codes.createQRcode();
  expect(olive.person.toasts).toEqual(['Please try again in few seconds']);
  await Promise.all([sam, kim].map(({ page }) => page.scanning.getScannedCode(olive.page.codes.generated!.code)));

  // Either scan may win. The winner's name is therefore read from the one record, and the two
  // messages are sorted before they are compared.
  const [{ name }, ...others] = await recordsIn(project);
  expect(others).toEqual([]);
  expect([sam.told(), kim.told()].sort()).toEqual([`Key expired by ${name}`, 'Success!\n Started work']);
  await expect.poll(() => olive.page.codes.current?.data).toMatchObject({ expired: true, scannedBy: [{ name }] });
});

it('answers a repeated scan with its first result, and refuses an old code and a stranger', async () => {
  const project = await cafeWith();
  const { device, page, told } = await open(project, 'sam');
  const scan = { shopkey: 'cafe', scanId: 'one', code: await newCode(project, 'fresh') };
  const stranger = await deviceOn(project, { uid: 'eve' });
  await expect(stranger.get(CloudFunctions).call('scanAttendance', scan)).rejects.toThrow('members');
  // Sends the same scan each time, `scanId` included. The repeat must answer 'started' again;
  // taken as a new scan, it could end the work just begun.
  const send = () => device.get(CloudFunctions).call('scanAttendance', scan);
  expect([await send(), await send()]).toEqual([{ outcome: 'started' }, { outcome: 'started' }]);

  await page.scanning.getScannedCode(await newCode(project, 'old', 61));
  expect(told()).toBe('Key expired');
  // One record without a finish: neither the repeat nor the old code has ended the work.
  expect((await recordsIn(project)).map(({ finishedDate }) => finishedDate)).toEqual([undefined]);
});

it("finishes yesterday's work when the member agrees, but never over a manager's correction", async () => {
  // The work began at 22:00 yesterday and has no finish yet.
  const [path, began] = ['list/cafe/Roster/a', addDays(hour(22), -1)];
  // With a day that turns at 23:00, every hour is an early one.
  const project = await cafeWith({ [path]: { uid: 'sam', rosterStart: began, attendedDate: began } }, { resettime: 23 });
  const { page, person, answer, told } = await open(project, 'sam');
  const finish = async () => toDate((await recordsIn(project))[0].finishedDate);

  // Not awaited here, because the scan waits for the member's answer to the question that appears
  // next.
  const scanning = page.scanning.getScannedCode(await newCode(project, 'a'));
  await expect.poll(() => person.alerts[0]).toContain('Unfinished Schedule');
  // Plays the manager's correction, made while the question is still open. The member's 'Finish
  // Work' comes too late and must leave this time in place.
  await project.db.update(path, { finishedDate: today });
  await answer(scanning, 'Finish Work');
  expect([await finish(), person.toasts]).toEqual([today, ['The finish was not recorded. Your hours were changed meanwhile.']]);

  await answer(page.scanning.getScannedCode(await newCode(project, 'b')), 'OK');
  expect(person.alerts.at(-1)).toContain('Nothing was recorded');

  // Stores the work without a finish again, so that this time the answer can be recorded.
  await project.db.set(path, { uid: 'sam', rosterStart: began, attendedDate: began });
  await answer(page.scanning.getScannedCode(await newCode(project, 'c')), 'Finish Work');
  expect([told(), await finish()]).toEqual(['Success!\n Finished work', expect.any(Date)]);
});

it.each(['Australia/Brisbane', ''])(
  "a zone of the member's choosing does not reopen yesterday in a shop whose own is '%s'",
  async timeZoneId => {
    // Work from 23:58 to 23:59 yesterday, so close to midnight that a clock one hour ahead moves
    // it into today.
    const [attendedDate, finishedDate] = [new Date(+today - 120_000), new Date(+today - 60_000)];
    const yesterday = { uid: 'sam', rosterStart: attendedDate, attendedDate, finishedDate };
    const project = await cafeWith({ 'list/cafe/Roster/a': yesterday }, { timeZoneId });
    const functions = (await deviceOn(project, { uid: 'sam' })).get(CloudFunctions);
    // An hour east, that work began today.
    const scan = { shopkey: 'cafe', scanId: 'one', code: await newCode(project, 'a'), zone: 'Pacific/Noumea' };
    expect(await functions.call('scanAttendance', scan)).not.toMatchObject({ outcome: 'overwrite' });
  },
);

it("ends a code that has run out, and withdraws only this device's own", async () => {
  const project = await cafeWith();
  await newCode(project, 'old', 61);
  const [olive, max] = await Promise.all([open(project, 'olive'), open(project, 'max')]);
  const codes = async () => (await project.db.list({ collection: 'list/cafe/QRcode' })).length;
  // Nobody acts on the old code here; an open page has to notice by itself that it has run out.
  await expect.poll(() => olive.page.codes.current?.data.expiredDate, { timeout: 10_000 }).toBeTruthy();
  await olive.answer(olive.page.codes.createQRcode(), 'OK');
  await max.page.codes.terminateCode();
  // The one code left is Olive's new one. It was not issued on Max's device, so his call leaves it
  // alone.
  expect(await codes()).toBe(1);
  await expect.poll(() => olive.page.codes.showQRcode_thisDevice).toBe(true);
  // Leaving the page withdraws the code that this device has issued.
  olive.page.ngOnDestroy();
  await expect.poll(codes).toBe(0);
});

it("prints a code that lasts three minutes on this device, with the time on the roster's clock", async () => {
  const paper = await listeningPrinter({ receipt: true });
  const { page, answer } = await open(await cafeWith({}, { printer_setting: [paper.record] }), 'olive');
  // Only `Date` is replaced, so timers and polling keep running. Month 11 is December, which gives
  // the printed 26/12/2026, 6:21 pm.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 26, 18, 21) });
  onTestFinished(() => void vi.useRealTimers());
  await answer(page.codes.createQRcode(true), 'OK');
  await expect.poll(() => paper.jobs[0]?.bytes.toString(), { timeout: 20_000 }).toContain(`/roster/${page.codes.generated?.code}`);
  expect(paper.printed()[0]).toContain('Issued Date: 26/12/2026, 6:21:00 pm');
  // Counted in seconds: three minutes are 180.
  await expect.poll(() => page.codes.timelimit).toBe(180);
});
