import { describe, expect, it, vi } from 'vitest';
import { AuthDataService } from '#app';
import { DeviceStorage, SignIn } from '#platform';
import { projectWith } from '#testing';
import { openHome, orderOf, town } from './home.fixture';

const post = (posttarget?: object, displayathome = true) => ({ posttarget, displayathome });

describe('the role', () => {
  it.each([
    { uid: undefined, savedcont: 'business', role: 'personal' },
    { uid: 'olivia', savedcont: undefined, role: 'personal' },
    { uid: 'olivia', savedcont: 'business', role: 'business' },
    { uid: 'olivia', savedcont: 'driver', role: 'personal' },
    { uid: 'dev', savedcont: 'driver', role: 'driver' },
    { uid: 'dev', savedcont: 'business', role: 'personal' },
  ])('of $uid, who last chose $savedcont, is $role', async ({ uid, savedcont, role }) => {
    const { page } = await openHome(await projectWith(town), { uid, stored: savedcont ? { savedcont } : {} });
    expect([page.role, page.gv.homeShowCont]).toEqual([role, role]);
  });

  it('is switched among those the user may have, and remembered', async () => {
    const { page, device, person } = await openHome(await projectWith(town), { uid: 'olivia' });
    const switched = page.switchUsertype();
    expect(person.saw('sheet')[0].buttons.map(button => button.text)).toEqual(['Business', 'Customer']);
    await person.tap('Business');
    await switched;
    expect(page.role).toBe('business');
    expect(await device.get(DeviceStorage).get('savedcont')).toBe('business');
  });

  it('becomes business for somebody who picks one of their shops through the role switch', async () => {
    const project = await projectWith({ ...town, 'user/sam': { ...town['user/sam'], shopkey: null, driver: true } });
    const { page, person } = await openHome(project, { uid: 'sam' });
    void page.switchUsertype();
    await person.tap('Business Select');
    await person.closeDialog({ shop: town['user/sam'].shoplist?.[1] });
    await expect.poll(() => [page.role, page.authdata.shopdata?.name]).toEqual(['business', 'Banksia Bar']);
  });

  it('falls back when the user loses the current shop, and leads to the others while there are any', async () => {
    const project = await projectWith(town);
    const { page } = await openHome(project, { uid: 'sam', stored: { savedcont: 'business' } });
    const others = town['user/sam'].shoplist?.slice(1);
    await project.db.update('user/sam', { shopkey: null, shoplist: others });
    await expect.poll(() => [page.role, page.canSwitchRole]).toEqual(['personal', true]);
    await project.db.update('user/sam', { shoplist: [] });
    await expect.poll(() => page.canSwitchRole).toBe(false);
  });
});

it('hands no phone of a customer to a shop that has added them by their number, until they open its panel', async () => {
  const project = await projectWith(town);
  const { page, person } = await openHome(project, { uid: 'casey' });
  const check = vi.spyOn(page.devices, 'checkDevice');
  await project.db.update('user/casey', { shopkey: 'cafe1', shopowner: 'staff', shoplist: town['user/sam'].shoplist });
  await expect.poll(() => [page.canSwitchRole, page.authdata.shopdata?.name]).toEqual([true, 'Test Cafe']);
  expect([page.role, check.mock.calls.length]).toEqual(['personal', 0]);

  const switched = page.switchUsertype();
  await person.tap('Business');
  await switched;
  expect(check).toHaveBeenCalledOnce();
});

it("shows the customer's panel while a profile is slow, and the rest when it comes", async () => {
  const project = await projectWith({ ...town, 'order/a': orderOf('olivia', 1), 'news/a': post({ shopkey: 'cafe1' }) });
  const { page, device } = await openHome(project);
  project.misbehave('read', 'user', { delayMs: 800 });
  await device.signIn('olivia');
  expect([page.role, page.canSwitchRole]).toEqual(['personal', false]);
  await expect.poll(() => [page.orders.orderlist.length, page.newslist.length, page.canSwitchRole]).toEqual([1, 1, true]);
});

it('leaves nothing of one person to the next', async () => {
  const project = await projectWith({ ...town, 'order/a': orderOf('sam', 1, { pickup: 'delivery' }), 'order/b': orderOf('casey', 2) });
  const { page, device } = await openHome(project, { uid: 'sam' });
  await expect.poll(() => page.orders.orderlist.length).toBe(1);
  page.lock.buttonLock = false;

  await device.get(AuthDataService).signout();
  await expect.poll(() => project.liveQueries).toEqual([]);
  await device.signIn('casey');
  await expect.poll(() => page.orders.orderlist.some(({ orderkey }) => orderkey === 'b')).toBe(true);
  expect(page).toMatchObject({ orders: { orderlist: [{ orderkey: 'b' }] }, lock: { buttonLock: true }, isBusiness: false });
  expect(page.authdata.shopdata).toBeUndefined();
});

it('drops a role that was chosen for somebody who has left meanwhile', async () => {
  const { page, device, person } = await openHome(await projectWith(town), { uid: 'olivia' });
  void page.switchUsertype();
  await device.get(SignIn).signOut();
  await expect.poll(() => page.gv.user).toBeNull();
  await person.tap('Business');
  expect(person.saw('loading')).toEqual([]);
});

it.each([
  { uid: undefined, savedcont: 'personal', shown: ['customers'] },
  { uid: 'olivia', savedcont: 'personal', shown: ['shops', 'customers'] },
  { uid: 'olivia', savedcont: 'business', shown: ['shops', 'businesses'] },
  { uid: 'dev', savedcont: 'driver', shown: ['drivers'] },
])('pins the news for $uid as $savedcont, once however often they are read', async ({ uid, savedcont, shown }) => {
  const project = await projectWith({
    ...town,
    'news/businesses': post({ business: true }),
    'news/customers': post({ personal: true }),
    'news/drivers': post({ driver: true }),
    'news/nobody': post(),
    'news/shops': post({ shopkey: 'wattle, cafe1' }),
    'news/unpinned': post({ personal: true, business: true, driver: true }, false),
  });
  const { page } = await openHome(project, { uid, stored: { savedcont } });
  void page.getpinnednews();
  await page.getpinnednews();
  expect(page.newslist.map(({ id }) => id)).toEqual(shown);
});

it("shows the last run's news until they are read, so that the strip pushes no button away", async () => {
  const project = await projectWith({ ...town, 'news/new': post({ personal: true }) });
  project.misbehave('read', 'news', { delayMs: 800 });
  const { page } = await openHome(project, { stored: { pinnedNews: [{ id: 'old', data: post({ personal: true }) }] } });
  const shown = () => page.newslist.map(({ id }) => id);
  await expect.poll(shown).toEqual(['old']);
  await expect.poll(shown).toEqual(['new']);
});

it('splits the view above 940 px for a shop with a POS, while the page is shown', async () => {
  const project = await projectWith(town);
  const { page, window } = await openHome(project, { uid: 'olivia' });
  const splitAt = (px: number) => {
    window.px = px;
    window.resize.next();
    return page.gv.splitview;
  };
  expect([splitAt(940), splitAt(941)]).toEqual([false, true]);
  page.ionViewWillLeave();
  expect(splitAt(500)).toBe(true);
  window.px = 1200;
  await project.db.update('list/cafe1', { POSTYPE: null });
  await expect.poll(() => page.gv.splitview).toBe(false);
});
