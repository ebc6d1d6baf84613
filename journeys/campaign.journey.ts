/*
 * Takes a shop through three text campaigns: one sent at once, the same one edited and sent again,
 * and one scheduled for the next day. Between the first and second a guest opts out through the
 * link in the received text, so each later sending must leave that number out. The outbox of texts
 * keeps growing through the test, and its length and order show who was reached. Costs and totals
 * are checked in the stored settings and on the dashboard.
 */
import { expect, it } from 'vitest';
import { dateAfter, shopClock } from '#records';
import { openWorld, PROJECT } from './open-world';
import { sees, tap } from './steps';

/**
 * The first two are subscribed at the start. The third is on the list but not subscribed, so no
 * campaign may reach it.
 */
const [S1, S2, S3] = ['+61400000001', '+61400000002', '+61400000003'];

it('a shop sends a campaign, a guest opts out, and the next two reach only who is left', async () => {
  const world = await openWorld();
  const { documents, cloud } = world;
  documents.batch(batch => {
    batch.update('user/owner', { shopkey: 'cafe1', shopname: 'Test Cafe' });
    batch.update('list/cafe1', { 'testfeature.smsMarketing': true });
    // Gives s1 to s3 the sbid values 10, 11 and 12. The sbid is what ends a subscriber's own
    // opt-out link.
    [S1, S2, S3].forEach((contact, at) =>
      batch.set(`list/cafe1/subscriber/s${at + 1}`, { contact, sbid: `1${at}`, subscribeStatus: at < 2 }),
    );
  });
  const texts = () => cloud.outbox.sms.list(PROJECT);
  const owner = await world.open('/sms', { as: 'owner', screen: 'tablet', zone: 'Australia/Perth' });
  const [dashboard, composer] = [owner.locator('app-sms-dashboard'), owner.locator('app-sms-composer')];
  const cards = (word: string) => dashboard.locator('article', { hasText: word });
  // Waiting for the dashboard means that the composer has closed before the next step looks for
  // cards.
  const confirm = async (button: string) => {
    await tap(owner, button);
    await tap(owner, 'Yes, Confirm');
    await dashboard.waitFor();
  };

  await sees(dashboard, 'Total Subscribers 2', 'Tab to send message', 'About SMS Marketing', "Do & Don't");
  expect(await cards('Sample SMS').count()).toBe(4);
  await expect.poll(() => documents.get('list/cafe1/info/smsSetting')).toMatchObject({ totalSent: 0, expenseUntilNow: 0 });

  await tap(owner, 'Send message');
  // Two recipients at $0.18 each make $0.36.
  await sees(composer, '0 / 160', '2 All Subscribers', '$ 0.36');
  await composer.getByRole('textbox', { name: 'Message' }).fill('Free coffee on Monday');
  // The composer counts the opt-out line too, with 0000 standing in for the subscriber's sbid. In
  // the text to the first number the ending becomes 10.
  const message = `Free coffee on Monday\nOptout:${world.address}/o/0000`;
  await sees(composer, `${message.length} / 160`, '1 Credit');
  await confirm('Send');
  await cards('Sent').waitFor();
  await expect.poll(texts).toMatchObject([{ to: S1, body: message.replace(/0000$/, '10') }, { to: S2 }]);
  const [{ id, data }] = documents.list({ collection: 'list/cafe1/smslist' });
  expect(data).toMatchObject({ state: 'confirmed', totalRecipient: 2, estimatedSMSExpense: '0.36' });
  await expect.poll(() => documents.get('list/cafe1/info/smsSetting')).toMatchObject({ totalSent: 2, expenseUntilNow: 0.36 });
  expect(documents.get('list/cafe1/subscriber/s1')).toMatchObject({ smsMarketingCount: [id] });

  const guest = await world.open(texts()[0].body.split('Optout:')[1]);
  await sees(guest.locator('app-optout'), 'Test Cafe', 'We are sorry for letting you go');
  const optReason = 'I got too many messages from your shop';
  await guest.getByRole('radio', { name: optReason }).click();
  await tap(guest, 'Confirm and Opt-out');
  await guest.waitForURL('/home');
  expect(documents.get('list/cafe1/subscriber/s1')).toMatchObject({ subscribeStatus: false, optReason, optDate: expect.any(Date) });

  await tap(cards('Sent'), 'Edit');
  await confirm('Send');
  // This page counted two subscribers before the guest left, so one of the two goes unsent. Only
  // after the reload does it show a total of 1.
  await sees(dashboard, '1 of 2 not sent');
  await owner.reload();
  await sees(dashboard, 'Total Subscribers 1');
  expect(texts().map(({ to }) => to)).toEqual([S1, S2, S2]);

  await tap(owner, 'Send message');
  await composer.getByRole('textbox', { name: 'Message' }).fill('Cake tomorrow');
  await composer.locator('ion-segment-button', { hasText: 'Send Later' }).click();
  await sees(owner.locator('ion-alert'), 'Reserved text messages are sent based on store time.');
  await tap(owner, 'OK');
  // The date is taken from the shop's clock. Perth is two hours behind Brisbane, so late in the
  // evening the owner's own tomorrow would be a day too early.
  const tomorrow = dateAfter(shopClock({ timeZoneId: 'Australia/Brisbane' }, new Date()).text.slice(0, 10), 1);
  await tap(owner, 'Select Date');
  const [, month, day] = tomorrow.split('-').map(Number);
  await owner.locator('ion-datetime.datetime-ready').waitFor();
  // When tomorrow is the first, it lies in the month after the one shown, so the calendar has to
  // turn first.
  if (day === 1) await tap(owner, 'Next month');
  // The calendar keeps the months before and after in the page as well, and the middle one is on
  // view.
  await owner.locator(`ion-datetime .calendar-month:nth-child(2) [data-month="${month}"][data-day="${day}"]`).click();
  await tap(owner, 'Select Time');
  await owner.getByRole('radio', { name: '10:00' }).click();
  await tap(owner, 'OK');
  await confirm('Send at Scheduled');
  await sees(
    cards('Scheduled'),
    `${tomorrow.slice(8)} ${new Date(`${tomorrow}T12:00`).toLocaleString('en-US', { month: 'short' })} 10:00 AM`,
  );
  // Scheduling alone must send nothing, so the count stays at three.
  expect(texts()).toHaveLength(3);

  // Moves the cloud's scheduled work on to one minute past ten in the shop's zone.
  await cloud.runner.advance(PROJECT, Date.parse(`${tomorrow}T10:01+10:00`) - Date.now());
  expect(texts().slice(3)).toMatchObject([{ to: S2 }]);
  await sees(cards('Cake tomorrow'), 'Sent');
  await tap(owner, 'View History');
  const rows = owner.locator('app-credit-history tbody tr');
  // The history is read by month. If tomorrow is the first, the scheduled campaign falls into the
  // next month and two rows remain.
  await expect.poll(() => rows.count()).toBe(tomorrow.endsWith('-01') ? 2 : 3);
});
