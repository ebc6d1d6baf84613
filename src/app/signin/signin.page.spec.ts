/*
 * Drives the sign-in page through whole visits, with a simulated project standing in for accounts
 * and database. The helper open() builds project, device and page, and hands back small steps that
 * ask for a code, enter it and read the stored profile. The tests then check three things
 * together: the page's own state, what the person was told, and how the page closed or where it
 * led. The steps depend on order, since a code has to be sent before it can be read and entered.
 */
import { ActivatedRoute } from '@angular/router';
import { expect, it } from 'vitest';
import type { UserProfile } from '#records';
import { deviceOn, projectWith, user } from '#testing';
import { SigninPage, SigninState } from './signin.page';

const NUMBER = '+61412345678';
const confirmed = [{ data: { status: 'confirmed' } }];

async function open(
  inputs: Partial<SigninPage> = {},
  { profile, stored }: { profile?: UserProfile; stored?: Record<string, unknown> } = {},
) {
  const project = await projectWith(profile && { 'user/jo': profile });
  // The uid has to match the id in 'user/jo', or the account would sign in without finding this
  // profile.
  if (profile) await project.cloud.accounts.create(project.id, { uid: 'jo', phone: NUMBER });
  const device = await deviceOn(project, { session: true, stored });
  const page = device.make(SigninPage, { contact: '0412 345 678', ...inputs }, [{ provide: ActivatedRoute, useValue: {} }]);
  page.ngOnInit();

  /** Asks for a code and reads it off the phone. */
  async function sentCode() {
    await page.signin();
    return project.cloud.accounts.codes(project.id).at(-1)!.code;
  }
  async function verify(code: string) {
    page.code = code;
    await page.confirm();
  }
  // The uid is looked up at the time of the call, so this makes sense only after a code has signed
  // somebody in.
  const storedProfile = () => project.db.get<UserProfile>(`user/${device.gv.user?.uid}`, { serverOnly: true });
  return { project, device, person: device.person, page, sentCode, verify, storedProfile };
}

it('takes a new driver through a wrong code and a refused save to the driver sign-up', async () => {
  const { project, device, person, page, sentCode, verify, storedProfile } = await open({ signintype: 'driver' });
  const code = await sentCode();
  expect(page).toMatchObject({ state: SigninState.code, mayResend: false });
  // Guarantees a wrong code: if 000000 happens to be the one sent, 111111 is entered instead.
  await verify(code === '000000' ? '111111' : '000000');
  expect(person.alerts).toEqual(['Verification failed\nThe code is wrong']);
  expect(page).toMatchObject({ code: '', processing2: false });

  await verify(code);
  expect(page.state).toBe(SigninState.profile);
  await device.db.delivered();
  // Writes to 'user' fail from here until allow() is called, so the same form can be submitted
  // twice with different results.
  const allow = project.refuse('write', 'user');
  page.name = 'Jo Lee';
  await page.updateuserinfo();
  expect(page).toMatchObject({ state: SigninState.profile, processing: false });
  expect(person.toasts).toEqual([expect.stringContaining('could not be saved')]);

  allow();
  await page.updateuserinfo();
  // The e-mail was left empty, and a submitted form stores that as null.
  expect(await storedProfile()).toMatchObject({ contact: NUMBER, accounttype: 'Personal', name: 'Jo Lee', email: null });
  expect(person.closings).toEqual(confirmed);
  expect(device.navigation.visited).toEqual(['/signdriver']);
});

it('lets a returning person straight through, with the number last used', async () => {
  const { device, person, page, sentCode, verify } = await open(
    { signintype: 'driver', contact: '0499999999' },
    { profile: user(), stored: { last_signin_number: NUMBER } },
  );
  // The stored number is read asynchronously, so it replaces 0499999999 only some time after
  // ngOnInit.
  await expect.poll(() => page.contact).toBe(NUMBER);
  await verify(await sentCode());
  expect(person.closings).toEqual(confirmed);
  expect(device.gv.user?.uid).toBe('jo');
  // A complete profile closes the page before the profile step, so even signintype 'driver' leads
  // nowhere further.
  expect(device.navigation.visited).toEqual([]);
});

it('keeps the name that the cart passed, and refuses a wrong address', async () => {
  const { page, sentCode, verify, storedProfile } = await open({ name: 'Jo Lee' });
  await verify(await sentCode());
  page.email = 'jo@';
  await page.updateuserinfo();
  expect(page).toMatchObject({ state: SigninState.profile, wrongEmail: true });
  expect(await storedProfile()).toMatchObject({ accounttype: 'Personal', name: 'Jo Lee' });
  // The name was saved when the profile step began; the refused submit added nothing to it.
  expect(await storedProfile()).not.toHaveProperty('email');
});

it('is never left busy by a failure', async () => {
  const { person, page } = await open({ contact: '+614x' });
  await page.signin();
  expect(page).toMatchObject({ state: SigninState.number, processing: false, disableContact: false });
  // The failed send left no verification id, so this alerts without checking a code.
  await page.confirm();
  expect(page.processing2).toBe(false);

  page.showRestaurant();
  Object.assign(page, { email: 'nobody@example.com', pwd: 'wrong' });
  await page.shopsignin();
  expect(page.processing).toBe(false);
  expect(person.alerts.map(alert => alert.split('\n')[0])).toEqual(['Contact failed', 'Verification failed', 'Sign in failed']);
  expect(person.closings).toEqual([]);
});
