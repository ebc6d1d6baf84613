/*
 * Checks the form's double-tap guard and allowance, the paging of the inbox, and the partner
 * request, which is stored in the same collection. Pages are made directly on a test device and
 * their methods called as the screen would. Results are read from the project's database, not from
 * the page, wherever storing is the point.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { deviceOn, projectWith, stamp, user } from '#testing';
import { BecomepartnerPage } from '../becomepartner/becomepartner.page';
import { ContactPage } from './contact.page';

it('stores one enquiry for a double tap, and takes three a minute', async () => {
  // Only `Date` is faked, so timers and promises still run and the awaited writes can finish.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const project = await projectWith();
  const device = await deviceOn(project, { session: true });
  const page = device.make(ContactPage);
  for (const title of ['1', '2', '3', '4']) {
    // The form is filled anew in each round, because a successful `send` empties it.
    Object.assign(page, { title, content: 'Hello', contact: 'me@example.com' });
    // Both calls start before either finishes. The first sets `sending` at once, so the second
    // does nothing: eight calls make four attempts, and the fourth meets the spent allowance.
    await Promise.all([page.submit(), page.submit()]);
  }
  expect(await project.db.list({ collection: 'enquiry' })).toHaveLength(3);
  expect([page.mustWait, device.person.toasts.at(-1)]).toEqual([true, 'Too many submition in short time.\nPlease try it later.']);

  vi.setSystemTime(Date.now() + 60_000);
  // The clock has jumped but the real timer has not fired, so entering the page is what works out
  // the allowance again.
  await page.ionViewDidEnter();
  expect(page.mustWait).toBe(false);
});

it('shows an administrator ten of twelve enquiries, then all', async () => {
  const enquiries = Array.from(
    { length: 12 },
    (_, at) => [`enquiry/e${at}`, { title: String(at), createdDate: stamp(at * 1000) }] as const,
  );
  const project = await projectWith({ 'user/ada': user({ admin: true }), ...Object.fromEntries(enquiries) });
  const page = (await deviceOn(project, { uid: 'ada', session: true })).make(ContactPage);
  // Taken before a tab is chosen, it is already the enquiry list, and the same object is filled
  // later.
  const { inbox } = page;
  await page.listTabChange('enquiry');
  // Creation times rise with the number, so "e11" is the newest and comes first.
  expect([inbox.docs.length, inbox.docs[0].id, inbox.mayHaveMore]).toEqual([10, 'e11', true]);
  await inbox.fetch();
  // The second fetch asks for five and gets the two that are left, which tells the list that it
  // has reached the end.
  expect([inbox.docs.length, inbox.mayHaveMore]).toEqual([12, false]);
});

it("files a partner's request once, and hands the details to the form for a new shop", async () => {
  const project = await projectWith({ 'user/jo': user() });
  const device = await deviceOn(project, { uid: 'jo', session: true });
  const typed = { shopname: 'Blue Door Cafe', shopaddr: '1 Test Street', state: 'QLD', name: 'Jo', email: 'jo@example.com' };
  const page = device.make(BecomepartnerPage, typed);
  // Two submissions at once must leave one enquiry.
  await Promise.all([page.submit(), page.submit()]);
  // The device's writes have to be delivered before the project's database is read.
  await device.db.delivered();
  expect(await project.db.list({ collection: 'enquiry' })).toMatchObject([
    { data: { uid: 'jo', title: 'New Partner request [Blue Door Cafe]', contact: 'jo@example.com, +61400000001' } },
  ]);
  const contact = { contact: '+61400000001', email: 'jo@example.com' };
  expect(device.gv.shopPrefill).toEqual({ name: 'Blue Door Cafe', address: '1 Test Street QLD ', ...contact });
});
