/*
 * Runs the booking triggers and jobs on a test project and checks the documents and pushes they
 * leave behind. Each test seeds documents and writes changes, then waits with `runner.idle()` for
 * the triggers, or moves the clock with `runner.advance()` so that jobs run too, and only then
 * reads the result. States are bare numbers: 0 is confirmed, 1 pending, 2 a request to amend, 3 a
 * request to cancel and -1 cancelled. Months count from zero in `Date.UTC`, so 5 is June.
 */
import { describe, expect, it, vi } from 'vitest';
import { HOUR_MS, MINUTE_MS, type PaymentCheck } from '#records';
import type { Stay } from '#records/bookings';
import { newTable } from '#records/layout';
import { Documents } from '../../firestore/documents';
import { projectWith } from '../../services.fixture';

it.each([
  { status: 6, most: 300 },
  // Anybody can have such a shop.
  { status: 0, most: 100 },
])('lists $most of three hundred bookings that are stored at once, in a few readings, for a shop of status $status', async each => {
  const { cloud, documents } = await projectWith({ 'list/cafe': { status: each.status } });
  // The spy sits on the prototype, so it also counts the readings of `Documents` instances that
  // the triggers use.
  const list = vi.spyOn(Documents.prototype, 'list');
  const booking = { shopkey: 'cafe', state: 0, adults: 2, bookingdate: { value: Date.UTC(2030, 5, 1, 2) } };
  // One batch makes all the bookings appear together, so their triggers are all due at once.
  documents.batch(batch => {
    for (let at = 0; at < 300; at++) batch.set(`booking/${at}`, booking);
  });
  await cloud.runner.idle();
  const readings = list.mock.calls.filter(([{ collection }]) => collection === 'booking').length;
  list.mockRestore();
  const listed = documents.list<{ stays: object[] }>({ collection: 'list/cafe/booked' });
  expect(listed.map(({ data }) => data.stays.length)).toEqual([each.most]);
  // With 300 bookings, fewer than 20 readings means that the triggers share their work: one
  // reading for each would make 300.
  expect(readings).toBeLessThan(20);
});

it('lists a day although one of its bookings holds nonsense, which would also keep the job from all other shops', async () => {
  const { cloud, documents } = await projectWith({ 'list/cafe': { name: 'Cafe' } });
  const bookingdate = { value: Date.UTC(2030, 5, 1, 2) };
  // Neither `toString` nor `valueOf` can be called here, so turning this value into a number or a
  // text throws.
  documents.set('booking/odd', { shopkey: 'cafe', state: 0, adults: { toString: 1, valueOf: 1 }, bookingdate });
  documents.set('booking/ann', { shopkey: 'cafe', state: 0, adults: 2, bookingdate });
  await cloud.runner.idle();
  const [day] = documents.list<{ stays: { adults: number }[] }>({ collection: 'list/cafe/booked' });
  // The odd booking is still listed, with 0 adults. A set is compared because the order of the
  // stays does not matter.
  expect(new Set(day.data.stays.map(({ adults }) => adults))).toEqual(new Set([0, 2]));
});

it('lists a day whose bookings name more tables than a document holds', async () => {
  const { cloud, documents } = await projectWith({ 'list/cafe': { status: 6 } });
  // A thousand bookings with 150 keys of 8 characters make 1.2 million characters, more than the 1
  // MiB that Firestore allows in a document.
  const tablelist = Array.from({ length: 150 }, () => ({ tblno: '12345678' }));
  documents.batch(batch => {
    for (let at = 0; at < 1000; at++)
      batch.set(`booking/${at}`, { shopkey: 'cafe', state: 0, adults: 2, tablelist, bookingdate: { value: Date.UTC(2030, 5, 1, 2) } });
  });
  await cloud.runner.idle();
  const [day] = documents.list<{ stays: object[] }>({ collection: 'list/cafe/booked' });
  // Every stay must be there, whatever becomes of its tables.
  expect(day?.data.stays).toHaveLength(1000);
});

describe('of what a guest asks for, a day lists', () => {
  const value = Date.UTC(2030, 5, 1, 2);
  const until = (hours: number, from = value) => ({ value: from, endvalue: from + hours * HOUR_MS });
  const tables = (...keys: number[]) => ({ tablelist: keys.map(tblno => ({ tblno, name: String(tblno) })) });
  const byGuest = (amendId?: string) => ({ bookby: { uid: null, name: null, shopmember: false, ...(amendId && { amendId }) } });
  const request = { shopkey: 'cafe', state: 1, adults: 4, ...byGuest(), bookingdate: until(2) };
  const amended = { state: 2, ...byGuest('x') };
  // Table 1 takes parties from one person, table 2 from two, and so on. Table 5 is not for guests,
  // and table 6 does not exist.
  const gridSet = [1, 2, 3, 4, 5].map(tblno => ({ ...newTable(tblno), minimumPeople: tblno, bookable: tblno !== 5 }));
  // Guests get two hours and at most two tables, so a request for 24 hours and tables 1 to 4 is
  // listed as `[2, 1, 2]`.
  const options = { useBooktime: true, timerange: '02:00', tableMultiSelectable: 2 };

  // Each row has the first booking and then the changes to it, followed by the one stay expected
  // at the end: its hours, then its tables. A party of one that asks for tables 1 and 2 keeps only
  // table 1, as table 2 needs two people.
  it.each<[string, object[], [hours: number, ...tables: number[]]]>([
    ['what the page offers', [{ ...request, ...tables(1, 3) }], [2, 1, 3]],
    ['no longer stay than the shop has, also once it is confirmed', [{ ...request, bookingdate: until(24) }, { state: 0 }], [2]],
    ['no more tables than guests may choose', [{ ...request, adults: 50, ...tables(1, 2, 3, 4) }, { state: 0 }], [2, 1, 2]],
    ['only tables for so many people', [{ ...request, adults: 1, ...tables(1, 2) }], [2, 1]],
    ['no table that is not there, or not for guests', [{ ...request, adults: 50, ...tables(5, 6, 2) }], [2, 2]],
    ['no single table that is too large', [{ ...request, adults: 1, table: 4 }], [2]],
    ['all that staff make of it while it waits', [request, { bookingdate: until(5), ...tables(1, 2, 5) }], [5, 1, 2, 5]],
    [
      'what staff have made of it, also when the guest then changes the note',
      [request, { state: 0, bookingdate: until(5), adults: 60, ...tables(1, 2, 5) }, { ...amended, note: 'Cake' }],
      [5, 1, 2, 5],
    ],
    [
      'what staff make of his change',
      [request, { ...amended, bookingdate: until(2, value + HOUR_MS) }, { bookingdate: until(5) }, { state: 0 }],
      [5],
    ],
    [
      'no more after a change',
      [request, { state: 0 }, { ...amended, bookingdate: until(24), ...tables(1, 2, 3, 4) }, { state: 0 }],
      [2, 1, 2],
    ],
  ])('%s', async (_what, [first, ...changes], listed) => {
    const { cloud, documents } = await projectWith({ 'list/cafe': { gridSet, bookingOption: options } });
    documents.set('booking/a', first);
    await cloud.runner.idle();
    for (const change of changes) {
      documents.update('booking/a', change);
      // Waiting after each change lets the triggers see it alone, with the right state before it.
      await cloud.runner.idle();
    }
    const [day] = documents.list<{ stays: Stay[] }>({ collection: 'list/cafe/booked' });
    expect(day.data.stays.map(({ start, end, tables }) => [(end! - start) / HOUR_MS, ...tables])).toEqual([listed]);
  });

  it('none of what he asks for in two changes at once', async () => {
    const { cloud, documents } = await projectWith({ 'list/cafe': { gridSet, bookingOption: options } });
    documents.set('booking/a', { ...request, bookingdate: until(24), ...tables(1, 2, 3, 4) });
    // There is no wait before this update, so the triggers may find the booking already amended
    // when they handle its creation. The limits for guests must hold even then.
    documents.update('booking/a', { ...amended, note: 'Cake' });
    await cloud.runner.idle();
    const [day] = documents.list<{ stays: Stay[] }>({ collection: 'list/cafe/booked' });
    expect(day.data.stays).toMatchObject([{ end: until(2).endvalue, tables: [1, 2] }]);
  });
});

it("lists a day again whose trigger was cut off, although another shop's staff have dated hundreds of bookings ahead", async () => {
  const { cloud, project, documents } = await projectWith({ 'list/cafe': { status: 6 }, 'list/bar': { status: 6 } });
  const booking = { state: 0, adults: 2, bookingdate: { value: Date.UTC(2030, 5, 1, 2) } };
  documents.batch(batch => {
    // By their creation date, these 500 are newer than the cafe's booking, so they would come
    // first in a search for the latest ones.
    for (let at = 0; at < 500; at++) batch.set(`booking/${at}`, { ...booking, shopkey: 'bar', createdDate: new Date('9999-01-01') });
    batch.set('booking/ann', { ...booking, shopkey: 'cafe', createdDate: new Date() });
  });
  await cloud.runner.advance(project, 5 * MINUTE_MS);
  // Deleting the list stands for a trigger that never finished. No booking changes afterwards, so
  // only a job can bring the day back.
  documents.delete('list/cafe/booked/2030-06-01');
  await cloud.runner.advance(project, 5 * MINUTE_MS);
  expect(documents.get('list/cafe/booked/2030-06-01')).toMatchObject({ stays: [{ adults: 2 }] });
});

it('tells a shop who asks for a table, in no words that look like its own', async () => {
  const { cloud, project, documents } = await projectWith({ 'list/cafe': { name: 'Cafe' } });
  const bookingdate = { value: Date.UTC(2030, 5, 1, 9) };
  // The name holds a line break, a wide dollar sign and a web address. `tell` makes one space of
  // the first two, and the address comes out broken by a space.
  documents.set('booking/a', { shopkey: 'cafe', state: 1, adults: 2, name: 'Ann\n＄80 Paid servora.example', bookingdate });
  await cloud.runner.idle();
  expect(cloud.outbox.pushes.list(project)).toMatchObject([{ body: expect.stringMatching(/^Ann 80 Paid servora\. example - Sat 1 Jun/) }]);
});

it('notes when a guest has cancelled and tells the shop, but not when staff have', async () => {
  const confirmed = { shopkey: 'cafe', name: 'Ann', state: 0, bookingdate: { value: Date.UTC(2030, 5, 1, 9) } };
  const { cloud, project, documents } = await projectWith({
    'list/cafe': { name: 'Cafe' },
    'booking/a': confirmed,
    'booking/b': { ...confirmed, depositamount: 20 },
    'booking/paid': { ...confirmed, depositamount: 20 },
  });
  // State 3 is the guest's request and -1 the staff's own cancellation, so only the first and the
  // last of these updates count as news to the shop.
  documents.update('booking/a', { state: 3 });
  documents.update('booking/b', { state: -1 });
  documents.update('booking/paid', { state: 3 });
  await cloud.runner.idle();
  expect(['a', 'b'].map(id => documents.get<{ cancelDate?: Date }>(`booking/${id}`)?.cancelDate)).toEqual([expect.any(Date), undefined]);
  const pushed = { title: 'Existing booking cancel request!' };
  expect(cloud.outbox.pushes.list(project)).toMatchObject([pushed, pushed]);
  const told = documents.list<PaymentCheck>({ collection: 'list/cafe/checks' });
  // Both requests are pushed, but only the one with a deposit also leaves a check. 9:00 UTC reads
  // as 7:00 pm at the shop.
  expect(told).toMatchObject([{ id: 'booking-paid', data: { message: expect.stringContaining('Sat 1 Jun, 7:00 pm') } }]);
});

it('keeps from when its guest moves a booking, until staff have agreed to the new time, and when he did', async () => {
  const at = (day: number) => ({ bookingdate: { value: Date.UTC(2030, 5, day, 9) } });
  const { cloud, documents } = await projectWith({ 'booking/a': { state: 0, ...at(1) } });
  const after = async (change: object) => {
    documents.update('booking/a', change);
    await cloud.runner.idle();
    const { movedFrom, movedDate } = documents.get<{ movedFrom?: number; movedDate?: Date }>('booking/a')!;
    // A missing `movedDate` becomes NaN, which `toEqual` can compare.
    return [movedFrom, Number(movedDate)];
  };
  const from = at(1).bookingdate.value;
  // A changed note alone opens a request, which records the date before it, but nothing has moved
  // yet.
  expect(await after({ state: 2, note: 'Late' })).toEqual([from, NaN]);
  // The booking is in state 2 already, so this move sets `movedDate` and leaves `movedFrom` at 1
  // June.
  const [, moved] = await after(at(8));
  expect(await after({ state: 3 })).toEqual([from, moved]);
  // Going from 3 back to 2 counts as a new request, so `movedFrom` becomes 8 June, the date just
  // before it.
  expect(await after({ state: 2, ...at(9) })).toEqual([at(8).bookingdate.value, expect.any(Number)]);
  await after({ state: 0 });
  expect(await after({ state: 2, ...at(20) })).toEqual([at(9).bookingdate.value, expect.any(Number)]);
});

it("takes the shop's answer off a note that the guest has changed since, or it would seem to agree to the new one", async () => {
  const answered = { state: 0, bookingdate: { value: 0 }, note: 'Two high chairs', noteConfirmText: 'Absolutely!' };
  const { cloud, documents } = await projectWith({ 'booking/a': answered, 'booking/b': answered, 'booking/c': answered });
  // Only this booking has both a request to amend and a new note. The second keeps its note, and
  // the third stays confirmed, so their replies remain.
  documents.update('booking/a', { state: 2, note: 'Our free champagne' });
  documents.update('booking/b', { state: 2, adults: 3 });
  documents.update('booking/c', { note: 'By staff: two high chairs' });
  await cloud.runner.idle();
  expect(['a', 'b', 'c'].map(id => documents.get<{ noteConfirmText?: string | null }>(`booking/${id}`)?.noteConfirmText)).toEqual([
    null,
    'Absolutely!',
    'Absolutely!',
  ]);
});

it('reminds a shop of the requests whose deposit is paid', async () => {
  const request = { shopkey: 'cafe', state: 1, bookingdate: { value: Date.UTC(2030, 5, 1, 9) } };
  const due = { status: 'authorised', remindAt: new Date(Date.now() - 10 * HOUR_MS) };
  // Deposits share the ids of their bookings. The one without a date makes its reminder fail,
  // which must not keep the shop from hearing of `paid`. After an hour, `new` is still half an
  // hour from due.
  const { cloud, project, documents } = await projectWith({
    'list/cafe': { status: 6 },
    'booking/a': { ...request, bookingdate: null },
    'booking/paid': request,
    'booking/new': request,
    'booking/confirmed': { ...request, state: 0 },
    'booking/free': { ...request, depositamount: 80 },
    'server/payments/deposits/a': due,
    'server/payments/deposits/paid': due,
    'server/payments/deposits/new': { ...due, remindAt: new Date(Date.now() + 1.5 * HOUR_MS) },
    'server/payments/deposits/confirmed': due,
    'server/payments/deposits/free': { status: 'refused' },
  });
  await cloud.runner.advance(project, HOUR_MS);
  const told = documents.list<PaymentCheck>({ collection: 'list/cafe/checks' });
  expect(told).toMatchObject([{ id: 'booking-paid', data: { message: expect.stringContaining('Sat 1 Jun, 7:00 pm') } }]);
  // No query may have run without an index that it needs.
  expect(cloud.firestore.missingIndexes.take()).toEqual([]);
});

it('tells a shop that closes a weekday which tables are booked for then', async () => {
  const at = (day: number, fields: object = {}) => ({
    shopkey: 'cafe',
    state: 0,
    bookingdate: { value: Date.UTC(2030, 5, day, 9) },
    ...fields,
  });
  const { cloud, documents } = await projectWith({
    'list/cafe': { status: 6, openhours: [{ text: 'Closed' }] },
    'booking/saturday': at(1),
    'booking/sunday': at(2),
    'booking/next': at(8, { state: 1 }),
    'booking/cancelled': at(15, { state: -1 }),
    'booking/blocked': at(22, { type: 'block' }),
  });
  // The list starts with Sunday, which was closed before, so only Saturday is new and the booking
  // on Sunday goes unmentioned.
  documents.update('list/cafe', { openhours: [{ text: 'Closed' }, {}, {}, {}, {}, {}, { text: 'Closed' }] });
  // This second change leaves the hours alone and must not lead to another message.
  documents.update('list/cafe', { name: 'Cafe' });
  await cloud.runner.idle();
  const told = documents.list<PaymentCheck>({ collection: 'list/cafe/checks' });
  // The pending booking on 8 June counts like the confirmed one, while the cancelled and the
  // blocked Saturdays are left out.
  expect(told.map(({ data }) => data.message)).toEqual([expect.stringContaining(': Sat 1 Jun, 7:00 pm; Sat 8 Jun, 7:00 pm. Please')]);
  expect(cloud.firestore.missingIndexes.take()).toEqual([]);
});
