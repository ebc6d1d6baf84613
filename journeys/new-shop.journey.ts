/*
 * Follows one shop from registration to daily use, with three people's pages in the same world:
 * the owner, an administrator who approves it, and a colleague who joins the staff. The steps act
 * in the browser, and after each stage the stored records are compared with what was entered. The
 * stages build on each other and cannot be reordered. Several checks rely on pages that stay open
 * and pick up what another person has just changed.
 */
import { expect, it } from 'vitest';
import type { Shop, UserProfile } from '#records';
import { addMember, approveShop, registerShop, setManagementPassword, setting, signUp } from './new-shop-steps';
import { openWorld } from './open-world';
import { becomeBusiness } from './sign-in-steps';
import { button, sees, tap } from './steps';

it('takes an owner from the sign-up to a running shop with staff', async () => {
  const world = await openWorld();
  const { documents } = world;
  const owner = await world.open('/register');
  await signUp(owner, { shop: 'Blue Door Cafe', name: 'Test Owner', email: 'owner@bluedoor.example', password: 'blue-door' });
  await registerShop(owner, 'Blue Door Cafe');

  // The key is made during registration, so the shop is found by its name in lower case without
  // spaces. If there is no such shop, this line throws.
  const [{ id: shopkey }] = documents.list<Shop>({ collection: 'list' }).filter(({ data }) => data.namelower === 'bluedoorcafe');
  // A function, because each check needs the record as it is at that moment, and because it can be
  // polled.
  const shop = () => documents.get<Shop>(`list/${shopkey}`)!;
  const uid = shop().uid!;
  expect(shop()).toMatchObject({ status: 0, members: [uid], position: { geohash: 'r7hgdp1z8' }, timeZoneId: 'Australia/Brisbane' });
  // Index 1 is Monday, so the week starts with Sunday. Monday's hours were copied and not entered,
  // which makes this a check of the copy.
  expect(shop().openhours?.[1]).toEqual({ day: 'Mon', text: 'AM 11:00~PM 2:30', memo: '' });
  // Each word comes whole and then shortened to three letters, as in "blue" and "blu". After the
  // words follow beginnings of the joined name, here "blued".
  expect(shop().searchKeyword?.slice(0, 7)).toEqual(['blue', 'blu', 'door', 'doo', 'cafe', 'caf', 'blued']);
  expect(documents.get<UserProfile>(`user/${uid}`)).toMatchObject({
    email: 'owner@bluedoor.example',
    name: 'Test Owner',
    nicknamelower: 'testowner',
    accounttype: 'Business',
    shopkey,
    shopowner: 'owner',
    shoplist: [{ shopkey, role: 'owner' }],
  });

  const admin = await approveShop(world, 'Blue Door Cafe');
  // The owner's page is not reloaded; the approval has to reach it by itself.
  await owner.getByText('Pending for confirmation').waitFor({ state: 'detached' });
  await tap(admin, /^Table POS/);
  // The administrator chose the type of POS, and these settings must now appear on the owner's
  // open page. Once they are there, the button can be read without waiting.
  for (const name of ['POS Option', 'Add Order', 'Customer Order', 'Customer Tablet'])
    await owner.getByRole('region', { name, exact: true }).waitFor();
  expect(await button(owner, /^Table POS/).isDisabled()).toBe(true);
  expect(shop()).toMatchObject({ POSTYPE: 'table', appPayable: true, deliverable: true });

  // Delivery was true in the check above, so this one click turns it off.
  await setting(owner, 'Delivery').getByRole('switch').click();
  // The browser asks before it closes a page whose last change is not stored yet.
  owner.once('dialog', question => void question.dismiss());
  // Dismissing the question keeps the page open, and the owner goes on working in it. The change
  // must still be stored, with takeaway and dine-in untouched.
  await owner.close({ runBeforeUnload: true });
  await expect.poll(shop).toMatchObject({ deliverable: false, takeawayable: true, dineinable: true });
  await setManagementPassword(owner, '1234');
  // The password is kept in a private document below the shop, not in the shop's own record.
  await expect.poll(() => documents.get(`list/${shopkey}/private/codes`)).toMatchObject({ password_manage: '1234' });

  // The administrator's work is done, and the new colleague has the app open as a customer.
  await admin.close();
  const colleague = await world.open('/home', { as: 'customer' });
  await tap(owner, 'Home');
  await becomeBusiness(owner);
  await addMember(owner, '0400 000 001');
  // The number belongs to the account "customer". The comparison is exact, so the administrator
  // must not show up among the roles, nor among the members below.
  expect(documents.get(`list/${shopkey}/private/roles`)).toEqual({ [uid]: 'owner', customer: 'staff' });
  expect(shop().members).toEqual([uid, 'customer']);
  expect(documents.get('user/customer')).toMatchObject({ shopkey, shopowner: 'staff', shoplist: [{ shopname: 'Blue Door Cafe' }] });
  // This page was open before the person was added, and it can switch to business without a
  // reload.
  await becomeBusiness(colleague);
  await sees(colleague.locator('app-business-panel'), 'Blue Door Cafe');
  // For a member of staff, the registration page asks for the staff lock to be opened.
  await colleague.goto('/register');
  await colleague.getByText('Open the staff lock on the home page first.').waitFor();
});
