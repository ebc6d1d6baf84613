// How guests with a booking, and guests without a table, come and go.
import type { Page } from 'playwright-core';
import { button, sees, tap, tapTopmost } from '../steps';
import { leaveKiosk, type } from '../waitlist-steps';
import { PROJECT, type World } from '../world';
import { PASSWORD } from './opening';

/** A customer who has the shop open books for one o'clock, is confirmed by the owner, and comes. */
export async function bookAndCome(customer: Page, owner: Page) {
  await customer.getByRole('tab', { name: 'Info' }).click();
  await tap(customer, 'Book Now');
  await tap(customer, 'Select a date and time');
  // Columns are counted from zero, so this is the second one, beside the day.
  await customer.locator('ion-picker-column').nth(1).getByRole('button', { name: '1:00 pm', exact: true }).click();
  await tap(customer, 'Confirm');
  // One tap is enough for the "2 Adults" expected below.
  await tap(customer, 'More adults');
  await customer.getByLabel('Full Name').fill('Bea Booker');
  await customer.getByLabel('Mobile number').fill('0411222333');
  await customer.getByLabel('Email').fill('bea@example.com');
  await tap(customer, 'Request');
  // The date holds only in a world whose clock stands on 6 July 2026, as the trading day sets it.
  await sees(customer.locator('app-booking'), 'Your booking has been requested!', 'Mon 6 Jul, 1:00 pm', '2 Adults');

  await tapTopmost(owner, 'Booking');
  // The party's size stands in brackets before the name. The locator is looked up anew at each
  // use, so the same one serves for both clicks, even if the calendar has redrawn the booking.
  const booking = owner.locator('.fc-event', { hasText: '[2] Bea Booker' });
  const detail = owner.locator('app-bookingdetail');
  await booking.click();
  await tap(detail, 'Confirm');
  // The count shows that the confirmation has arrived; the booking is opened again only after
  // that, to be checked in.
  await button(owner, 'Confirmed 1').waitFor();
  await booking.click();
  await tap(detail, 'Checked in');
  await tap(detail, 'Close');
  await button(owner, 'Checked In 1').waitFor();
  await tap(owner, 'Back');
}

/** The owner sets the waitlist up, and lends the device to a party at the door, which is called and seated. */
export async function waitAndLeave(world: World, owner: Page, phone: Page) {
  await tapTopmost(owner, 'Waitlist');
  await tap(owner, 'Staff Waitlist Screen');
  await tap(owner, 'Start Setting');
  // The alert is set before the device is handed over, since the settings cannot be reached from
  // the customer's screen without the password.
  await tap(owner, /^4. Waiting Turn Alert/);
  await owner.getByRole('radio', { name: /2 times/ }).click();
  for (const name of ['Done', 'Save Settings', 'Customer waitlist']) await tap(owner, name);
  await tapTopmost(owner, 'Confirm');
  const door = owner.locator('app-queuesystem');
  await type(door, '0433444555');
  for (const name of ['Next', 'More Adults', 'Next', 'Touch to Wait-In']) await tap(door, name);
  await sees(owner.locator('app-timeout'), 'Your waiting number is 01');
  // The link is everything from "http" to the next white space. The waitlist's message has to be
  // the first one listed, and without a link in it the step throws.
  await phone.goto(/http\S+/.exec(world.cloud.outbox.sms.list(PROJECT)[0].body)![0]);
  await owner.keyboard.press('Escape');
  // The password is the one that chooseSettings stored, so that step must have run for this shop.
  await leaveKiosk(owner, PASSWORD);

  await tapTopmost(owner, 'Waitlist');
  await tap(owner, 'Staff Waitlist Screen');
  const row = owner.locator('app-party-row').first();
  await tap(row, 'Call');
  await tap(owner, 'Call Number 1');
  // The guest's page is not reloaded between the call and the end, so both messages have to reach
  // it while it stays open.
  await sees(phone.locator('app-queueguest'), "IT'S YOUR TURN!");
  await tap(row, 'Done');
  await tap(owner.locator('app-cnc'), 'Done');
  await sees(phone.locator('app-queueguest'), 'Completed');
}
