/*
 * Takes one shift from plan to pay with two people at once, an owner on a tablet and a member of
 * staff on a phone. What one does is awaited on the other's screen, without a reload. The steps
 * build on each other: the scans make the record of worked hours, the owner then corrects those
 * hours, and the wages are worked out from them.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import type { RosterRecord } from '#records/roster';
import { openWorld } from './open-world';
import { switchFeatureOn } from './platform-steps';
import { button, sees, tap } from './steps';

async function answer(page: Page, typed: Record<string, string>, going: string) {
  const alert = page.locator('ion-alert');
  for (const [placeholder, text] of Object.entries(typed)) await alert.getByPlaceholder(placeholder).fill(text);
  await tap(alert, going);
  // Waits until the alert is gone, so that the next answer can't be typed into the old one.
  await alert.waitFor({ state: 'detached' });
}

it("leads from a planned shift over both scans to the week's wages", async () => {
  const world = await openWorld();
  await switchFeatureOn(world, 'wattle', 'rosterEarning');
  const records = () => world.documents.list<RosterRecord>({ collection: 'list/wattle/Roster' }).map(({ data }) => data);
  const [owner, sam] = await Promise.all([
    world.open('/roster', { as: 'owner', screen: 'tablet', time: new Date() }),
    world.open('/roster', { as: 'staff', shell: 'android' }),
  ]);
  const row = owner.getByRole('row', { name: 'Sam Okafor' });
  // The day is taken in Brisbane's time, since the machine's own date may be a day off.
  const weekday = new Date().toLocaleDateString('en-AU', { weekday: 'short', timeZone: 'Australia/Brisbane' });

  await tap(row, `Sam Okafor, ${weekday}`);
  await tap(owner, 'Type New Shift');
  await answer(owner, { 'Shift start': '0900', 'Shift end': '1700' }, 'Done');
  await button(sam, 'AM 9:00 ~ PM 5:00').waitFor();
  expect(await sam.getByRole('rowheader').allInnerTexts()).toEqual(['Sam Okafor']);

  for (const message of ['Started work', 'Finished work']) {
    await tap(owner, 'Generate QR Code');
    if (message === 'Started work') await tap(owner, 'OK'); // No phone can open the code.
    await sees(owner.locator('app-code-panel'), 'Active');
    const [{ id }] = world.documents.list({ collection: 'list/wattle/QRcode' });
    // The handler has to be there before "Scan" is tapped, and answers one dialog only, so each
    // round sets its own with the id of its code.
    sam.once('dialog', camera => void camera.accept(`QR_CODE:${world.address}/roster/${id}`));
    // The wait starts together with the tap, so a message that shows only briefly isn't missed.
    await Promise.all([sam.getByText(message).waitFor({ state: 'attached' }), tap(sam, 'Scan')]);
    await owner.getByText('Scanned by Sam Okafor').waitFor();
    await owner.clock.fastForward(3000);
  }
  expect(records()).toMatchObject([{ uid: 'staff', qrScanned: true, attendedDate: expect.any(Date), finishedDate: expect.any(Date) }]);

  await tap(owner, 'Withdraw code');
  await row.locator('.finished').click();
  await tap(owner, 'Edit Worked Hours');
  // The times are typed once with a colon and once without, and both have to be understood.
  await answer(owner, { 'Start time': '09:00', 'End time': '1700' }, 'Done');
  await tap(sam, '*AM 9:00 ~ PM 5:00');
  await tap(sam, 'Add Break Time');
  await answer(sam, { Minutes: '30' }, 'Confirm');

  await tap(owner, 'Earning (beta)');
  await tap(row, 'Set wage');
  await answer(owner, { 'Weekday rate': '20' }, 'Save');
  // Planned are 8 hours at $20, which is $160. Worked are 8 hours less the 30 minutes of break, so
  // 7.5 * 20 = $150, and 150 / 160 is 93.75%.
  await sees(row, '$160.00', '7h 30m', '93.75%', '$150.00');
});
