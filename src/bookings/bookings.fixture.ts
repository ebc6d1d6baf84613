/*
 * Sets up what the booking tests share: a seeded project with one shop, sample bookings, and an
 * opened booking page with shortcuts for a guest's taps. A test calls `bistro` first and hands its
 * project to `openBookingPage`, or to a page of its own. Times are given as text such as "18:00"
 * and fall on `DAY`, worked out once on import, so bookings and page agree on the date.
 * `storedBookings` reads what ended up in the database.
 */
import { ActivatedRoute, convertToParamMap } from '@angular/router';
import { expect } from 'vitest';
import { type BookableRange, type Booking, type BookingOptions, dateAfter, HOUR_MS, type Shop } from '#records';
import { bookingDate, bookingNow, bookingTime, dayOfBooking } from '#records/bookings';
import { newTable } from '#records/layout';
import { deviceOn, type DeviceOptions, projectWith, type TestProject } from '#testing';
import { BookingPage } from './booking/booking.page';

export const DAY = dateAfter(dayOfBooking(bookingNow({}, new Date())), 5);
export const at = (time: string) => bookingTime(DAY, time);

export const slots = (...times: string[]): BookableRange => ({ timelist: times.map(time => ({ time })) });

const guest = { name: 'Bo', contact: '0400', email: 'bo@example.com' };

export function booking(time: string, fields: Partial<Booking> = {}): Booking {
  // Ends one hour after it starts. `fields` is spread last, so it can replace this date or the
  // guest.
  const bookingdate = bookingDate(at(time), at(time) + HOUR_MS);
  return { ...guest, shopkey: 'bistro', state: 0, note: '', adults: 2, children: 0, bookingdate, ...fields };
}

/** A shop with tables for two, four and six, whose member is "sam". The guest of the booking "own" has come by the mail's link. */
export async function bistro(options: BookingOptions = {}, bookings: Record<string, Booking> = {}, shop: Shop = {}) {
  // `options` is laid over the default booking options one by one, while `shop` comes last and
  // replaces whole fields, as `gridSet: null` does.
  const project = await projectWith({
    'user/sam': { name: 'Sam', shopkey: 'bistro', shopowner: 'staff' },
    'list/bistro': {
      name: 'Bistro',
      uid: 'olive',
      members: ['sam'],
      status: 6,
      gridLasttable: 3,
      gridSet: [2, 4, 6].map((bookablePeople, index) => ({ ...newTable(index + 1), x: index * 5, bookablePeople })),
      bookingOption: { useBooktime: true, timerange: '01:00', bookableList: [slots('17:00', '18:00', '19:00')], ...options },
      ...shop,
    },
    ...Object.fromEntries(Object.entries(bookings).map(([key, data]) => [`booking/${key}`, data])),
    'server/bookings/links/own': { secret: 'x', openUntil: new Date('2100-01-01') },
  });
  await project.cloud.runner.idle();
  return project;
}

export const storedBookings = ({ cloud, id }: TestProject) =>
  cloud.firestore
    .project(id)
    .list<Booking>({ collection: 'booking' })
    .map(({ data }) => data);

/** `address` is what follows "/bk/". */
export async function openBookingPage(project: TestProject, address = 'bistro', options: DeviceOptions = {}) {
  const device = await deviceOn(project, { session: true, ...options });
  // "bistro/own?a=1" gives id "bistro", cd "own" and the query { a: "1" }; without a "?" the query
  // is empty.
  const [path, query] = address.split('?');
  const [id, cd] = path.split('/');
  const queryParams = Object.fromEntries(new URLSearchParams(query));
  const route = { snapshot: { paramMap: convertToParamMap({ id, cd }), queryParamMap: convertToParamMap(queryParams) } };
  const page = device.make(BookingPage, {}, [{ provide: ActivatedRoute, useValue: route }]);
  const started = page.ngOnInit();
  // For "cc" the page is handed over while it still starts; the test can await `started` itself.
  if (id !== 'cc') await started;

  const tapSlot = (time: string) => page.choice.timeclick(page.choice.bookableList.flat().find(slot => slot.time === time)!);
  // Relies on tables being numbered from 1 in array order: table 2 is at index 1.
  const tapTable = (tblno: number) => page.seating.selectTablecell(page.form.gridTables[tblno - 1]);
  const dayLoaded = () => expect.poll(() => page.choice.bookinglist).toBeDefined();
  const fillIn = async (time: string, table?: number) => {
    page.choice.datechanged(DAY);
    // The slot may be tapped only once the new day's bookings are there.
    await dayLoaded();
    tapSlot(time);
    if (table) tapTable(table);
    Object.assign(page.form.booking, { name: 'Ann', contact: '0412345678', email: 'ann@example.com' });
  };
  return { page, device, person: device.person, started, tapSlot, tapTable, dayLoaded, fillIn };
}
