/*
 * Plays a whole evening at the waitlist on separate devices: the shop's tablet, the second party's
 * phone and the browser that opens the first party's texted link. The steps build on each other,
 * because the kiosk gives out number 1 before the phone gets number 2, and the tablet has to be
 * unlocked before staff can call anybody from it. After most actions the journey compares what a
 * screen shows with the stored entries or the outbox of texts.
 */
import { expect, it } from 'vitest';
import type { SmsMessage, WaitingEntry } from '#records';
import { openWorld, PROJECT } from './open-world';
import { onDevice, sees, tap } from './steps';
import { leaveKiosk, type } from './waitlist-steps';

it('two parties queue, one at the kiosk and one by phone; the first is called and seated, the second gives up', async () => {
  const world = await openWorld();
  world.documents.update('user/host', { shopkey: 'wait1', shopname: 'Test Diner' });
  const ofDiner = <T>(collection: string) => world.documents.list<T>({ collection, where: [['shopkey', '==', 'wait1']] });
  // Reads the store anew at each call, so a change of status shows at once; it is undefined until
  // that number has been given out.
  const entry = (number: number) => ofDiner<WaitingEntry>('waitinglist').find(({ data }) => data.number === number);
  const texts = () => world.cloud.outbox.sms.list(PROJECT);
  const [kiosk, phone] = await Promise.all([
    world.open('/', { as: 'host', screen: 'tablet', stored: { savedcont: 'business' } }),
    world.open('/queuesystem-qr/qw', { zone: 'Australia/Perth' }),
  ]);

  await tap(kiosk, 'Waitlist');
  await tap(kiosk, 'Customer Waitlist Screen');
  const door = kiosk.locator('app-queuesystem');
  await sees(door, 'Now Waiting 00 Teams', 'Estimate Time 10 mins');
  expect(await onDevice(kiosk, 'lock_waitlist')).toBe(true);
  await type(door, '0412345678');
  // One tap on More Adults makes 2 adults and one on More Children makes 1 child, so the count of
  // adults starts at 1 and that of children at 0.
  for (const name of ['Next', 'More Adults', 'More Children', 'Next', 'Window', 'Next', 'Touch to Wait-In']) await tap(door, name);
  await sees(kiosk.locator('app-timeout'), 'Your waiting number is 01');
  const party = { contact: '+61412345678', adults: 2, childs: 1, infants: 0, status: 'wait', preferenceList: ['Window'] };
  expect(entry(1)?.data).toMatchObject(party);
  // The screen can show the number before the text is in the outbox, so this is polled for, unlike
  // the entry.
  await expect.poll(() => texts()[0]?.body).toMatch(/^You are queuing #01 \nEstimated waiting is 10mins /);
  expect(ofDiner('list/wait1/subscriber')).toMatchObject([{ data: { subscribeStatus: true, waitingList: { waitinglistCount: 1 } } }]);

  const form = phone.locator('app-queuesystem-qr');
  // With one team ahead, the estimate has grown from the kiosk's 10 minutes to 20.
  await sees(form, '01 Team', '00 hour : 20 mins');
  await type(form, '0498765432');
  for (const name of ['Next', 'Next']) await tap(form, name);
  await sees(form, 'Your waiting number will be 02');
  await tap(form, 'Submit');
  await phone.locator('app-timeout').waitFor();
  await phone.keyboard.press('Escape');
  const second = phone.locator('app-queueguest');
  await sees(second, 'You are 2nd in line', 'Now Service # 00');
  expect(phone.url()).toContain(`/waitingguest/${entry(2)?.id}`);

  // Left running while the kiosk is unlocked, and awaited only where the first party's page is
  // needed.
  const linkOpened = world.open(/http\S+/.exec(texts()[0].body)?.[0] ?? '');
  // A page of the same context shares the tablet's local storage but has a session storage of its
  // own, which the lock checks below depend on.
  const otherWindow = await kiosk.context().newPage();
  await otherWindow.goto('/home');
  await otherWindow.locator('app-queuesystem').waitFor();
  await kiosk.bringToFront();
  await kiosk.keyboard.press('Escape');
  await leaveKiosk(kiosk, '0000');
  expect([await door.isVisible(), await onDevice(kiosk, 'lock_waitlist')]).toEqual([true, true]);
  await leaveKiosk(kiosk, '1234');
  await kiosk.locator('app-home').waitFor();
  // Whoever looks at the other window, where the kiosk is still open, is not locked out of this one again.
  await otherWindow.evaluate("document.dispatchEvent(new Event('visibilitychange'))");
  // Waiting for the other window's own mark shows that its handler has run; without this, the next
  // check could pass before the lock had any chance to return.
  await expect.poll(() => otherWindow.evaluate('Object.keys(sessionStorage).join()')).toContain('lock_waitlist');
  expect(await onDevice(kiosk, 'lock_waitlist')).toBeNull();
  await otherWindow.close();

  const [staff, first] = [kiosk, (await linkOpened).locator('app-queueguest')];
  await tap(staff, 'Waitlist');
  await tap(staff, 'Staff Waitlist Screen');
  await sees(staff.locator('app-setting ion-segment'), 'Waiting In 2');
  // A locator looks its row up again at each use, so this is whichever party stands first at that
  // moment: number 1 until it is done.
  const row = staff.locator('app-party-row').first();
  await tap(row, 'Call');
  await tap(staff, 'Call Number 1');
  await sees(first, "IT'S YOUR TURN!");
  expect(entry(1)?.data).toMatchObject({ status: 'call', callcount: 1, calldate: expect.any(Date) });
  await expect.poll(() => texts().map(({ to }) => to)).toEqual(['+61412345678', '+61498765432', '+61412345678']);
  // The order of the stored texts does not matter here, but the types do: `waitnum` is the string
  // '01' on joining and the number 1 on calling.
  expect(ofDiner<SmsMessage>('sms').map(({ data }) => [data.type, data.waitnum])).toEqual(
    expect.arrayContaining([
      ['waitin', '01'],
      [undefined, undefined],
      ['call', 1],
    ]),
  );

  await tap(row, 'Done');
  await tap(staff.locator('app-cnc'), 'Done');
  await sees(first, 'Completed');
  // Finishing number 1 moves the service number from 00 to 01 and the second party from 2nd to
  // 1st, without a reload of its page.
  await sees(second, 'Now Service # 01', 'You are 1st in line');

  await tap(phone, 'Cancel Waiting');
  await tap(phone, 'Confirm');
  await sees(second, "You're waiting has cancelled");
  expect(entry(2)?.data).not.toHaveProperty('canceldate');
  await staff.locator('ion-segment-button', { hasText: 'Cancelled' }).click();
  await sees(staff.locator('app-setting'), 'Cancelled 1', 'Cancelled by Custormer');
});
