/*
 * Tries the calendar page with its actions, the booking detail and the guest's own page against a
 * test project. Most tests start with calendar(), which stores the given bookings, opens the page
 * as sam and waits for the list. They then act through page.actions, answer the dialogs through
 * person, and compare what the project has stored with the mails in its outbox. An action does not
 * settle before its dialog is answered, so it runs beside the tap in Promise.all or is started
 * with void.
 */
import { expect, it, vi } from 'vitest';
import { CloudFunctions, Database } from '#platform';
import { type Booking, DAY_MS, HOUR_MS } from '#records';
import { bookingDate } from '#records/bookings';
import { deviceOn, stamp } from '#testing';
import { BookingdetailPage } from '../bookingdetail/bookingdetail.page';
import { at, bistro, booking, DAY, openBookingPage, storedBookings } from '../bookings.fixture';
import { BookinglistPage } from './bookinglist.page';
import { linesOf, monthEntries, USUAL_HOURS, widened } from './entries';

async function calendar(bookings: Record<string, Booking>) {
  const project = await bistro({}, bookings);
  const device = await deviceOn(project, { uid: 'sam', session: true });
  const page = device.make(BookinglistPage);
  // Called by hand, as no Ionic navigation runs here to trigger it.
  await page.ionViewWillEnter();
  page.listing.handleChangeDate({ type: 'timeGridDay', start: at('00:00'), end: at('00:00') + DAY_MS, current: at('00:00') });
  // The list arrives asynchronously. The wait ends only when as many bookings are loaded as were
  // given, so each of them has to lie within the one day chosen above.
  await expect.poll(() => page.listing.loaded).toHaveLength(Object.keys(bookings).length);
  // A function and not a list, so that each call reads the outbox as it is at that moment.
  return { project, device, page, person: device.person, mails: () => project.cloud.outbox.mails.list(project.id) };
}

it("mails a waiter's reply as it was typed, with the bank account and the shop's page, and the numbers of five tables", async () => {
  // Account numbers and a web address are things that cleaning a guest's text might strip; in the
  // shop's own reply they have to survive.
  const noteConfirmText = 'Deposit to BSB 064-000, account 1234 5678, or at www.bistro.example';
  const tablelist = [11, 12, 13, 14, 15].map(tblno => ({ tblno, name: String(tblno) }));
  const project = await bistro({}, { a: booking('18:00', { noteConfirmText, tablelist }) });
  await (await deviceOn(project, { uid: 'sam' })).get(CloudFunctions).post('/emailsend', { bookingkey: 'a' });
  const [{ content }] = project.cloud.outbox.mails.list(project.id);
  // The angle brackets demand that the text fills its element from end to end, so a shortened,
  // altered or linked version would not match.
  for (const text of [noteConfirmText, '11 / 12 / 13 / 14 / 15']) expect(content).toContain(`>${text}<`);
});

it.each([
  ['10:40', '11:40', { first: 10, last: 21 }],
  ['20:00', '21:00', { first: 11, last: 22 }],
  ['20:30', undefined, { first: 11, last: 23 }],
  ['23:30', '24:30', { first: 11, last: 24 }],
])('widens the hours for a booking from %s to %s', (start, end, hours) => {
  const bookingdate = bookingDate(at(start), (end && at(end)) || undefined);
  // A booking without an end is taken to last 1.75 hours: from 20:30 that gives 22:15, so the
  // calendar must run to 23. A start at 10:40 pulls the first hour down to 10, and an end at 24:30
  // stops at 24.
  expect(widened(USUAL_HOURS, [booking('', { bookingdate })], 1.75 * HOUR_MS)).toEqual(hours);
});

it('shows a request first in a full cell of the month', () => {
  // Six bookings, of which only the one with key 4 is a request.
  const bookings = [0, 0, 0, 0, 1, 0].map((state, key) => ({ ...booking('18:00'), state: state as 0 | 1, key: String(key) }));
  // Entries that stand for a booking carry data and are compared by id. The request comes first,
  // two others follow, and the remaining three are folded into one entry that has the day as its
  // id.
  expect(monthEntries(bookings).map(({ id, data, title }) => (data ? id : `${id} ${title}`))).toEqual(['4', '0', '1', `${DAY} +3 more`]);
});

it('filters, and keeps the filter over a visit to the booking page', async () => {
  const { page, project } = await calendar({ a: booking('17:00'), b: booking('18:00', { state: 1 }), c: booking('19:00', { state: -1 }) });
  // The filter leaves out the confirmed booking a, and the toggle lets the cancelled c in beside
  // b.
  page.listing.selectActiveState(1);
  page.listing.toggleIncludeCancelled();
  page.ionViewWillLeave();
  // Stored while the page is away. That d appears and a does not shows that the list is fresh and
  // the filter is still the old one.
  await project.db.set('booking/d', booking('20:00', { state: 1 }));
  await page.ionViewWillEnter();
  await expect.poll(() => page.listing.booklist.map(({ key }) => key)).toEqual(['b', 'c', 'd']);
});

it("confirms with one mail that holds the reply, both links and none of the guest's markup or links", async () => {
  // Markup in the name, a link in the note, and a table name that reads as a web address although
  // an accent is written as a separate combining character.
  const worded = { name: '<img src=x>', note: 'Sign in at https://a.example', tableName: 'cafe\u0301.example' };
  const { page, device, person, mails } = await calendar({ a: booking('18:00', { state: 1, ...worded }) });
  // Kept as a promise, because it goes on to confirm and mail only after the detail has been
  // answered.
  const handled = page.actions.handleEventClick(page.listing.booklist[0]);
  await person.dialog();
  const detail = device.make(BookingdetailPage, { data: page.listing.booklist[0] });
  // The reply that staff pick here, 'No, Sorry', is the text that the mail must carry.
  await Promise.all([detail.noteConfirm(), person.tap('No, Sorry')]);
  await Promise.all([detail.confirm(), handled]);

  expect([page.listing.booklist[0].state, mails().map(({ dest }) => dest)]).toEqual([0, ['bo@example.com']]);
  // The s flag lets the dots run across line breaks, so this checks the order as well: first the
  // reply, then the link to edit, then the one to cancel.
  expect(mails()[0].content).toMatch(/No, Sorry.*\/bk\/ed\/a\?.*\/bk\/cc\/a\?/s);
  expect(mails()[0].content).toContain('Sign in at');
  // The words of the note remain while the tag and anything that ends like a web address are gone.
  expect(mails()[0].content).not.toMatch(/<img|\.example/);
});

it("lets only the mail's link cancel a booking, as whoever has worked here knows its id", async () => {
  const { project, page, person, mails } = await calendar({ a: booking('18:00') });
  // Opens the address as a guest, agrees to the question, and returns what the guest was told
  // together with the state that is stored afterwards.
  const cancel = async (address: string) => {
    const guest = await openBookingPage(project, address);
    await Promise.all([guest.started, guest.person.tap('Yes, please')]);
    return [guest.person.toasts, storedBookings(project)[0].state];
  };
  // The key alone, without a code, changes nothing: the state stays 0.
  expect(await cancel('cc/a')).toEqual([['The booking was not cancelled. Please call the restaurant.'], 0]);
  await Promise.all([page.actions.askEmailsend(page.listing.booklist[0]), person.tap('Yes, please.')]);
  // The closing quote in the pattern makes sure that the whole code is captured, and not just its
  // beginning.
  const [, link] = /\/bk\/(cc\/a\?code=\w+)"/.exec(mails()[0].content)!;
  // One extra character is enough to spoil the code.
  expect(await cancel(`${link}x`)).toEqual([['The booking was not cancelled. Please call the restaurant.'], 0]);
  // Staff have had the mail sent to themselves, and put the guest's address back.
  await project.db.update('booking/a', { email: 'guest@example.com' });
  // The code holds only for the address that the mail went to, so with another address in the
  // booking the same link is refused.
  expect(await cancel(link)).toEqual([['The booking was not cancelled. Please call the restaurant.'], 0]);
  await project.db.update('booking/a', { email: 'bo@example.com' });
  // With the old address back the link works: no toast, and state 3.
  expect(await cancel(link)).toEqual([[], 3]);
});

it("changes a booking by the mail's link again after the guest has corrected the address in it", async () => {
  const { project, page, person, mails } = await calendar({ a: booking('18:00', { table: 1 }) });
  await Promise.all([page.actions.askEmailsend(page.listing.booklist[0]), person.tap('Yes, please.')]);
  const [, link] = /\/bk\/(ed\/a\?code=\w+)"/.exec(mails()[0].content)!;
  const guest = await openBookingPage(project, link);
  await guest.dayLoaded();
  // The first round changes the address that the link was sent to. The second keeps the new
  // address and changes only the contact, from the same open page, which must still be accepted.
  for (const [email, contact] of [
    ['bo@work.example', '0400'],
    ['bo@work.example', '0499'],
  ]) {
    Object.assign(guest.page.form.booking, { email, contact });
    await guest.page.submission.submit();
    // The empty list is part of the check: no toast may have told the guest of a failure.
    expect([guest.person.toasts, storedBookings(project)[0]]).toMatchObject([[], { email, contact }]);
    // Returns to the form, without which the next round would have nothing to fill in.
    guest.page.backToForm();
  }
});

it('lists a booking that its guest wants changed among those that wait for the shop, with its table', async () => {
  const { page } = await calendar({ a: booking('18:00', { table: 1, state: 2 }), b: booking('18:00') });
  // State 2 has to pass the filter for state 1 and count as pending, while the booking in the
  // default state is left out.
  page.listing.selectActiveState(1);
  expect([page.listing.booklistCount.pending, page.listing.booklist.map(linesOf)]).toEqual([
    1,
    [[expect.any(String), 'Table. 1', '[2] Bo']],
  ]);
});

it('does not confirm what the guest has cancelled while the detail was open', async () => {
  const { project, page, person, mails } = await calendar({ a: booking('18:00', { state: 1 }) });
  // Not awaited: the changed booking opens a second detail that this test never answers.
  void page.actions.handleEventClick(page.listing.booklist[0]);
  await project.db.update('booking/a', { state: 3 });
  // Waits until the cancellation has reached the list. The open detail still belongs to the older
  // copy, which is the one that staff then try to confirm.
  await expect.poll(() => page.listing.booklistCount.cancelReq).toBe(1);
  await person.closeDialog({ func: 'confirm' });
  // The detail is open again with state 3, and no mail has gone out.
  expect([(await person.dialog()).inputs, mails()]).toMatchObject([{ data: { state: 3 } }, []]);
});

it.each([
  ['18:30', 2, true],
  ['18:30', 3, false],
  ['19:00', 2, false],
])('asks before a request for %s at table %i is confirmed beside one for 18:00 at table 2: %s', async (time, table, isAsked) => {
  // Only a request at the same table and an overlapping time raises the question: 18:30 at table 2
  // does, table 3 or a start at 19:00 does not.
  const { project, page, person } = await calendar({ a: booking('18:00', { table: 2 }), b: booking(time, { table, state: 1 }) });
  void page.actions.handleEventClick(page.listing.booklist.find(({ key }) => key === 'b')!);
  await person.closeDialog({ func: 'confirm' });
  if (isAsked) await person.tap('Confirm');
  await expect.poll(() => storedBookings(project).map(({ state }) => state)).toEqual([0, 0]);
  // Both bookings end up confirmed in every row, so it is the alerts that tell whether staff were
  // asked.
  expect(person.alerts).toEqual(isAsked ? [expect.stringContaining('Table already taken')] : []);
});

it("cancels nothing without a connection, as the guest's mail would never follow", async () => {
  const { project, device, page, person, mails } = await calendar({ a: booking('18:00') });
  // Only the next transaction fails, with the code for a lost connection, and that is the one the
  // cancellation uses.
  vi.spyOn(device.get(Database), 'transaction').mockRejectedValueOnce({ code: 'unavailable' });
  void page.actions.handleEventClick(page.listing.booklist[0]);
  await person.closeDialog({ func: 'cancel' });
  await person.tap('Yes, cancel');
  await expect.poll(() => person.toasts).toEqual(['The booking was not changed. Check the connection and try again.']);
  // Neither the state nor the outbox has changed, although staff had agreed to cancel and mail.
  expect([storedBookings(project)[0].state, mails()]).toEqual([0, []]);
});

it('does not confirm a time that it has not shown, when the guest has moved to another week', async () => {
  const { project, page, person, mails } = await calendar({ a: booking('18:00', { state: 2 }) });
  void page.actions.handleEventClick(page.listing.booklist[0]);
  // Seven days on, the booking leaves the day that the calendar shows.
  const bookingdate = bookingDate(at('18:00') + 7 * DAY_MS);
  await project.db.update('booking/a', { bookingdate });
  // The list no longer holds the booking, so the new time in the next dialog can only come from
  // reading it by its key.
  await expect.poll(() => page.listing.booklist).toEqual([]);
  await person.closeDialog({ func: 'confirm' });
  expect([(await person.dialog()).inputs, mails()]).toMatchObject([{ data: { state: 2, bookingdate } }, []]);
});

/**
 * Its toString and valueOf are numbers instead of functions, so turning the object into text or a
 * number throws a TypeError.
 */
const junk = { toString: 1, valueOf: 1 };

it.each([{ tablelist: [{ tblno: junk, name: junk }, null] }, { tablelist: 5 }])('shows %j at the time that it takes', async tables => {
  // The stored text contradicts the value and the end is not a number. The page must work from the
  // value, which gives 6:00 pm, and still arrive at sensible hours.
  const forged = { ...tables, bookingdate: { text: 'Tomorrow', value: at('18:00'), endvalue: NaN } };
  const { page } = await calendar({ a: booking('18:00', forged as object) });
  expect(linesOf(page.listing.booklist[0])).toContain('[2] Bo');
  expect(page.listing.booklist[0].bookingdate.text).toMatch(/6:00 pm$/);
  expect(page.listing.hours).toEqual({ first: 11, last: 21 });
});

// Of '$40 Paid' only 40 remains, whether it comes as the table's name or as its number, so the
// line cannot be mistaken for a paid deposit.
it.each([{ tableName: '$40 Paid' }, { tablelist: [{ tblno: '$40 Paid', name: '' }] }])('takes no table for a deposit: %j', async forged => {
  const { page } = await calendar({ a: booking('18:00', forged) });
  expect(linesOf(page.listing.booklist[0])).toContain('40');
});

it("takes no shop's or guest's name for a deposit either", async () => {
  // The sign in the name is the full-width form of the dollar sign, which has to go just like the
  // ordinary one. 'Paid' goes in either spelling.
  const forged = { shopname: 'Deposit Paid', name: 'Ann, ＄80 Deposit Paid', contact: '$80 Deposit paid' };
  const { page, person } = await calendar({ a: booking('18:00', forged) });
  void page.actions.handleEventClick(page.listing.booklist[0]);
  // The shop's name is replaced by the project's own, while the guest's name and contact keep what
  // is left after cleaning.
  const shown = { shopname: 'Bistro', name: 'Ann, 80 Deposit', contact: '80 Deposit' };
  expect((await person.dialog()).inputs).toMatchObject({ data: shown });
});

it('mails the new time after a move, says whose table that is, and puts a refused one back', async () => {
  // Bert has table 1 as text and the moved booking has it as a number, yet they must count as the
  // same table. The third booking overlaps in time but sits elsewhere, so it must not be named.
  const others = { b: booking('19:15', { name: 'Bert', table: '1' }), c: booking('18:30', { table: 2 }) };
  const { project, page, person, mails } = await calendar({ a: booking('18:00', { table: 1 }), ...others });
  const moved = { booking: page.listing.booklist[0], start: at('18:30'), end: at('19:30'), revert: vi.fn() };
  // Two questions come one after the other, first about the move and then about the mail, so the
  // second tap waits for the first.
  await Promise.all([page.actions.handleDrop(moved), person.tap('Yes').then(() => person.tap('Yes, please.'))]);
  expect(person.alerts[0]).toContain('already taken: Bert');
  expect([storedBookings(project)[0].bookingdate, mails()[0].subject]).toEqual([
    bookingDate(moved.start, moved.end),
    expect.stringMatching(/6:30 pm$/),
  ]);
  // From here on the project turns down writes to bookings, so staff agree to the new end but it
  // cannot be stored.
  project.refuse('write', 'booking');
  await Promise.all([page.actions.handleResize({ ...moved, end: at('21:00') }), person.tap('Yes')]);
  // Both gestures share this mock, so a single call also proves that the earlier, successful move
  // was not put back.
  expect(moved.revert).toHaveBeenCalledOnce();
});

it.each([1, 2] as const)('mails no guest that a request is confirmed when staff only move it (state %i)', async state => {
  const { project, page, person, mails } = await calendar({ a: booking('18:00', { state }) });
  const moved = { booking: page.listing.booklist[0], start: at('18:30'), end: at('19:30'), revert: vi.fn() };
  await Promise.all([page.actions.handleDrop(moved), person.tap('Yes')]);
  // One alert means that only the move was asked about; the question about a mail never came up.
  expect([storedBookings(project)[0], person.alerts.length, mails()]).toMatchObject([
    { state, bookingdate: { value: moved.start } },
    1,
    [],
  ]);
});

it('tells a signed-in guest, who may be called like the owner, from the people of the shop', async () => {
  // Both bookers have the same uid and name, so shopmember is the only thing that can tell them
  // apart.
  const bookedBy = (shopmember: boolean) => booking('18:00', { bookby: { uid: 'x', name: 'Sam', shopmember } });
  const { device, page } = await calendar({ guest: bookedBy(false), staff: bookedBy(true) });
  const requesters = page.listing.booklist.map(data => [data.key, device.make(BookingdetailPage, { data }).requester]);
  expect(Object.fromEntries(requesters)).toEqual({ guest: 'Sam (guest)', staff: undefined });
});

it.each([
  [{ depositamount: 80 }, true],
  [{ depositamount: 80, depositUsed: { id: 'x', by: 'Sam', time: stamp() } }, false],
  [{}, false],
])('says before a booking with %j is cancelled that the guest gets no deposit back: %s', async (fields, isSaid) => {
  // The deposit is mentioned only while it is unused: 80 appears as $80.00, but not once it is
  // marked as used and not where there is none.
  const { page, person } = await calendar({ a: booking('18:00', fields) });
  void page.actions.handleEventClick(page.listing.booklist[0]);
  await person.closeDialog({ func: 'cancel' });
  // The question is left unanswered, as only its wording matters here.
  await expect.poll(() => person.alerts).toHaveLength(1);
  expect(person.alerts[0].includes('$80.00')).toBe(isSaid);
});

it('takes back a check-in that is refused', async () => {
  const { project, device, page, person } = await calendar({ a: booking('18:00') });
  const detail = device.make(BookingdetailPage, { data: page.listing.booklist[0] });
  project.refuse('write', 'booking');
  await detail.checkedIn();
  // The page shows the booking as not checked in again, and staff are told why.
  expect([detail.data.checkedIn, person.toasts]).toEqual([undefined, [expect.stringContaining('check-in was not saved')]]);
});

it('lets one of two tills take a deposit off a bill, and tells the other who has done so', async () => {
  const { project, device, page, person } = await calendar({ a: booking('18:00', { depositamount: 80 }) });
  const [data] = page.listing.booklist;
  // Two detail pages with the same starting data act as the two tills.
  const [first, second] = [device.make(BookingdetailPage, { data }), device.make(BookingdetailPage, { data })];
  await first.markDeposit();
  await expect.poll(() => linesOf(page.listing.booklist[0])).toContain('$80 Used');
  // Its answer was lost, and the person tries again.
  first.data = data;
  // The retry starts from data without the mark. It must recognise the mark as its own and raise
  // no alert.
  await first.markDeposit();
  expect([first.data.depositUsed, person.alerts]).toEqual([expect.objectContaining({ by: 'Sam' }), []]);

  await second.markDeposit();
  // The other till has not seen the mark yet, so it is told the time and the name instead of
  // taking the deposit a second time.
  expect(person.alerts).toEqual([expect.stringMatching(/^Deposit already used\nUsed \d+:\d\d [AP]M, Sam\n/)]);
  // Now that it knows of the mark, the same button offers to remove it. Marking again afterwards
  // gives the deposit a new id.
  await Promise.all([second.markDeposit(), person.tap('Take Mark Off')]);
  await second.markDeposit();
  const { id } = second.data.depositUsed!;
  // The mark that it still shows has gone, and the new one is not for it to take off.
  await Promise.all([first.markDeposit(), person.tap('Take Mark Off')]);
  // The first till asked to remove the old mark, whose id no longer matches, so the new one stays
  // and the till merely learns of it.
  expect([first.data, storedBookings(project)[0]]).toMatchObject([{ depositUsed: { id } }, { depositUsed: { id } }]);
  // With the new id in hand, the same request now succeeds on the page and in the database.
  await Promise.all([first.markDeposit(), person.tap('Take Mark Off')]);
  expect([first.data.depositUsed, storedBookings(project)[0].depositUsed]).toEqual([undefined, undefined]);
});

it('marks no deposit as used without a connection', async () => {
  const { project, device, page, person } = await calendar({ a: booking('18:00', { depositamount: 80 }) });
  const detail = device.make(BookingdetailPage, { data: page.listing.booklist[0] });
  await device.db.setConnected(false);
  await detail.markDeposit();
  await device.db.setConnected(true);
  // Waits until the device has sent whatever it held back, so that a mark queued while offline
  // would show up in the check below.
  await device.db.delivered();
  expect(person.alerts).toEqual([expect.stringContaining('No Connection')]);
  expect([detail.data.depositUsed, storedBookings(project)[0].depositUsed]).toEqual([undefined, undefined]);
});

it.each([
  { uid: undefined, status: 401 },
  { uid: 'stranger', status: 403 },
  { uid: 'sam', state: 1 as const, status: 403 },
])('sends no mail for %j', async ({ uid, status, ...fields }) => {
  // Whatever a row holds besides uid and status goes into the booking. Nobody signed in gives 401,
  // and a stranger gives 403, as does sam with a booking in state 1.
  const device = await deviceOn(await bistro({}, { a: booking('18:00', fields) }, { POS_options: { lockCancelOrder: true } }), { uid });
  await expect(device.get(CloudFunctions).post('/emailsend', { bookingkey: 'a' })).rejects.toMatchObject({ status });
});
