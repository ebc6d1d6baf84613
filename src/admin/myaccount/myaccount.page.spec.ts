/*
 * Runs the account page against a prepared project and a simulated device, and checks what ends up
 * stored, pushed or shown. Each test opens its own project through one helper, then acts through
 * the page's methods and the person's taps. Writes that happen after a delay are polled for, since
 * the page offers no promise for them.
 */
import { ActivatedRoute, convertToParamMap } from '@angular/router';
import { expect, it } from 'vitest';
import { deviceOn, type Prepared, projectWith } from '#testing';
import { MyaccountPage } from './myaccount.page';

/**
 * Given documents are spread last, so a test can add to the prepared ones or replace them by path.
 */
async function openAccount(documents: Prepared = {}, push = false) {
  const shoplist = [{ shopkey: 'cafe', shopname: 'Cafe', index: 0 }, { shopkey: 'bar' }];
  const project = await projectWith({
    'list/cafe': { name: 'Cafe', uid: 'olive' },
    'user/olive': { name: 'Olive', shopkey: 'cafe', shopname: 'Cafe', shopowner: 'owner', shoplist },
    ...documents,
  });
  const device = await deviceOn(project, { uid: 'olive', session: true, push });
  const page = device.make(MyaccountPage, {}, [
    { provide: ActivatedRoute, useValue: { snapshot: { queryParamMap: convertToParamMap({}) } } },
  ]);
  // Called by hand, as the test relies on no view event to fill the page.
  await page.getdata();
  return { project, device, page, person: device.person };
}

it("writes the last of the slider's moves, and goes back to it when the next is refused", async () => {
  const { project, device, page } = await openAccount();
  const writes = () => project.writes.filter(write => JSON.stringify(write).includes('stopnotisound_sec'));
  // Five moves in a row restart the wait each time, so a single write is expected, with 20 as the
  // value.
  for (const seconds of [11, 12, 13, 14, 20]) page.notices.stopnotiset(seconds);
  await expect.poll(() => page.notices.nowSaving, { timeout: 5000 }).toBe(false);
  expect(writes()).toHaveLength(1);

  project.refuse('write', 'user/olive');
  page.notices.stopnotiset(45);
  // The slider shows 45 at once; after the refusal the stored 20 has to come back.
  await expect.poll(() => [page.notices.nowSaving, device.gv.stopnotisound_sec], { timeout: 5000 }).toEqual([false, 20]);
  expect(device.person.toasts.at(-1)).toContain('not saved');
});

it('saves what was typed, and leaves what another device has changed since', async () => {
  const { project, page } = await openAccount();
  // Changes the email behind the page's back. The page still holds the old one, and saving it
  // along with the name would undo this.
  await project.db.update('user/olive', { email: 'new@example.com' });
  page.changeDetect_name('Olivia');
  await page.save();
  expect(await project.db.get('user/olive')).toMatchObject({ name: 'Olivia', email: 'new@example.com' });
});

it("keeps customers' orders, and only those, from a device that refuses them", async () => {
  const { project, device, page } = await openAccount({}, true);
  await expect.poll(() => project.cloud.push.devices(project.id)[0]?.topics).toContain('cafe');
  page.notices.noti_co = false;
  await page.notices.notiset('co');
  // Order 1 is a customer's and order 2 is not. With only customers' orders refused, the first
  // push reaches no device and the second reaches one.
  for (const customerorder of [true, false])
    await project.db.set(`order/${customerorder}`, {
      orderinfo: { customerorder, shortno: customerorder ? 1 : 2 },
      detail: { shopkey: 'cafe' },
    });
  await project.cloud.runner.idle();
  expect(project.cloud.outbox.pushes.list(project.id)).toMatchObject([{ devices: 0 }, { body: '#2', devices: 1 }]);
  expect(device.gv.get_notireject()).toEqual(['rej_co']);
});

it('keeps a driver on duty signed in, unless their record cannot be read', async () => {
  const { project, device, page, person } = await openAccount({ 'driver/olive': { ondrive: true } });
  await page.leaving.signout();
  // No alert means that the refusal came before the confirmation was even asked.
  expect([person.toasts, person.alerts]).toEqual([['Please turn off driving state before sign out.'], []]);
  project.refuse('read', 'driver/olive');
  // The second call finds the first still under way and returns, so one dialog is counted and one
  // tap answers it.
  await Promise.all([page.leaving.signout(), page.leaving.signout(), person.tap('Sign Out')]);
  expect(person.alerts).toHaveLength(1);
  expect(device.gv.user).toBeNull();
});

it('files a withdrawal with its reasons, and then signs out', async () => {
  const { project, device, page, person } = await openAccount();
  const leaving = page.leaving.memberWithdrawal();
  await person.tap('Process withdrawal');
  await person.tick('No reason', 'Never use any services');
  await person.tap('Confirm');
  await leaving;
  // The reasons were ticked the other way round; the text follows the order of the table.
  const content = 'shopname: Cafe\nshopowner: owner\nshoplist: 2\nReason\n- Never use any services\n- No reason';
  expect(await project.db.list({ collection: 'enquiry' })).toMatchObject([
    { data: { uid: 'olive', title: 'Member Withdrawal Request [Olive]', content } },
  ]);
  expect(device.gv.user).toBeNull();
});
