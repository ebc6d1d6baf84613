/*
 * Follows one table booking from request to cancellation, with the guest and the staff in two
 * browsers set to different time zones. Each step by one side has to appear on the other's page or
 * in the outbox of mails and pushes. The order of steps is fixed, because the guest's links to
 * amend and cancel come from the mail that the first staff confirmation sends. Stored bookings are
 * checked along the way, so that page and data tell the same story.
 */
import { expect, it } from 'vitest';
import type { Booking } from '#records';
import { travel } from './addresses/travel';
import { openWorld, PROJECT } from './open-world';
import { button, sees, tap, tapTopmost } from './steps';

// In the years before, the cloud takes the evening for over.
const time = new Date('2037-07-06T12:00:00+10:00');

it('a guest in Perth books a table with a deposit, amends it and cancels it, and staff in London follow', async () => {
  const world = await openWorld();
  world.documents.update('user/bookings', { shopkey: 'book1', shopname: 'Test Bistro' });
  const stored = () =>
    world.documents.list<Booking>({ collection: 'booking', where: [['shopkey', '==', 'book1']] }).map(({ data }) => data);
  const mails = () => world.cloud.outbox.mails.list(PROJECT);
  // Hours are those of the shop, at UTC+10. Its 18:00 is 16:00 in Perth, yet both pages must show
  // 6:00 pm.
  const at = (hour: string) => Date.parse(`2037-07-11T${hour}+10:00`);
  // Mails are listed oldest first, as the third is read at index 2 below. Both links thus come
  // from the first confirmation and must still work after the amendment. Without a mail this
  // throws, so it is called only after one has arrived.
  const link = (kind: string) => new RegExp(`/bk/${kind}/\\w+\\?code=\\w+`).exec(mails()[0].content)![0];
  const [guest, staff] = await Promise.all([
    world.open('/bk/book1', { time, zone: 'Australia/Perth' }),
    world.open('/bookinglist', { time, zone: 'Europe/London', as: 'bookings', screen: 'tablet' }),
  ]);
  const form = guest.locator('app-booking').last();
  const [entry, detail] = [staff.locator('.fc-event'), staff.locator('app-bookingdetail')];

  await sees(form, 'Make a booking', 'Test Bistro', 'Please select a date first.');
  await tap(guest, 'Select a date');
  // The wheel counts days from today: 6 July plus 5 is Saturday 11 July.
  await guest.locator('ion-picker-column').evaluate((wheel: HTMLIonPickerColumnElement) => wheel.setValue(5));
  await tap(guest, 'Confirm');
  await sees(form, 'Sat, 11/Jul/2037', 'PM 5:00', 'PM 8:00');
  for (const name of ['PM 6:00', 'Table 2', 'More adults', 'More children']) await tap(guest, name);
  // The guest pays the $30 deposit plus a $0.90 fee, but only the 30 is stored as depositamount.
  await sees(form, '$30.90', '* $0.90 processing fee included.');
  await guest.getByLabel('Full Name').fill('Ann Guest');
  await guest.getByLabel('Mobile number').fill('0412345678');
  await guest.getByLabel('Email').fill('ann@example.com');
  // Worded like the app's own deposit line, and with a higher sum, to see that staff can tell the
  // two apart.
  await guest.getByLabel('Note').fill('$90.00 Deposit Paid');
  await tap(guest, 'Request');
  await guest.getByText('Choose a test card').click();
  await tap(guest, /Is approved/);
  await tap(guest, 'Save Card');
  await sees(form, 'Your booking has been requested!', 'Sat 11 Jul, 6:00 pm', 'Table No. 2', '2 Adults, 1 Child');
  // Matching against a list also fixes its length, so a request that was stored twice would fail
  // here.
  expect(stored()).toMatchObject([
    {
      state: 1,
      adults: 2,
      children: 1,
      table: 2,
      bookablePeople: 4,
      depositamount: 30,
      bookingdate: { text: 'Sat 11 Jul, 6:00 pm', value: at('18:00'), endvalue: at('19:00') },
      bookby: { uid: null, name: null, shopmember: false },
    },
  ]);
  // The push goes out to the topic named by the shop's key, and exactly one is expected.
  await expect
    .poll(() => world.cloud.outbox.pushes.list(PROJECT).filter(({ topic }) => topic === 'book1'))
    .toMatchObject([{ title: 'New booking request!', body: 'Ann Guest - Sat 11 Jul, 6:00 pm' }]);

  await button(staff, 'Pending 1').waitFor();
  await sees(staff.locator('.fc-day-sat .fc-event'), '6:00 pm - 7:00 pm', '[2+1] Ann Guest', '$30 Paid');
  await entry.click();
  await sees(detail, '$30.00 Deposit Paid');
  // Staff take a deposit off the bill, and must see whose words these are.
  expect(await detail.getByText('$90.00 Deposit Paid').innerText()).toMatch(/^Note by customer/);
  await tap(detail, 'Confirm');
  await expect.poll(mails).toMatchObject([{ dest: 'ann@example.com' }]);

  await travel(guest, link('ed'));
  await sees(form, 'Amend your booking', 'Booking Deposit $30.00 Paid');
  await form.locator('.colSelectedDanger').waitFor();
  for (const name of ['PM 7:00', 'Done']) await tap(form, name);
  await sees(form, 'Your booking has been amended!');
  // Only the hour moves: the same booking keeps its table and its paid deposit instead of becoming
  // a second one.
  expect(stored()).toMatchObject([{ state: 2, table: 2, bookingdate: { value: at('19:00') }, depositamount: 30 }]);
  // Filtering by the new hours makes the click wait until the calendar has received the amendment.
  await entry.filter({ hasText: '7:00 pm - 8:00 pm' }).click();
  await tap(detail, 'Confirm');
  await expect.poll(mails).toHaveLength(2);

  await travel(guest, link('cc'));
  await tap(guest, 'Yes, please');
  await sees(form, 'Your booking has been cancelled!');
  await button(staff, 'Cancel Req. 1').waitFor();
  await entry.click();
  await sees(detail, 'Cancel Requested by customer');
  await tap(detail, 'Mark as Used');
  await button(detail, /^Used 1?\d:\d\d [AP]M/).waitFor();
  await sees(entry, '$30 Used');
  await tap(detail, 'Cancel Booking');
  await tapTopmost(staff, 'Yes, cancel');
  await expect.poll(() => mails().at(2)?.subject).toContain('cancelled');
  expect(stored()).toMatchObject([{ state: -1 }]);
  // Cancelling also has to free the table, so the list of stays for that day ends up empty.
  await expect.poll(() => world.documents.get('list/book1/booked/2037-07-11')).toEqual({ stays: [] });
  await travel(guest, link('ed'));
  await sees(form, 'This booking has been cancelled.');
});
