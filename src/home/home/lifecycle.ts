/*
 * Brings the home page from its start to a chosen role, and resets it when the person changes.
 * `startUp` reads the saved role, then `followUser` subscribes to the user and has the page load
 * its shop, orders or driver data again, according to what differs from the former user. Changes
 * of role pass through `loadPanel`, which fetches, and `showRole`, which sets the panel. The
 * functions keep their state on the page, with named waits in `held`, or in `heldForPerson` for
 * what must end with the person.
 */
import { type SessionUser } from '#app';
import { HomeState, PAGE_SIZE } from './home-state';
import type { HomePage } from './home.page';
import { type Role, roleChoices, roleFor, SAVED_ROLE } from './role';

/** How long the page waits for the session before it shows the customer's panel meanwhile. */
const PATIENCE_MS = 500;
const ROLE_CHANGE_MS = 300;
const BLACKOUT_MS = 1200;

export async function startUp(page: HomePage) {
  const { storage, held } = page;
  // A saved business or driver role gives the session 500 ms to appear; with nothing or 'personal'
  // saved the wait is 0, as the customer's panel is right anyway.
  const saved = await held.latest('start', storage.get(SAVED_ROLE));
  page.admitted = true;
  held.after('patience', saved && saved !== 'personal' ? PATIENCE_MS : 0, () => (page.role = page.gv.homeShowCont = 'personal'));
  followUser(page);
}

function followUser(page: HomePage) {
  let former: SessionUser | null | undefined;
  page.held.open('user', () =>
    page.authdata.user$.subscribe(user => {
      // While the user is undefined the patience timer runs on; null is already an answer.
      if (user === undefined) return;
      const before = former;
      former = user;
      page.held.release('patience');

      // The first answer counts as somebody else even when it is null. Comparing uids alone would
      // find undefined on both sides, and a visitor would never reach `initShop`.
      const somebodyElse = before === undefined || before?.uid !== user?.uid;
      if (somebodyElse) forgetPerson(page);
      if (somebodyElse || before?.shopkey !== user?.shopkey) page.initShop();
      else if (before?.driver !== user?.driver) void page.getdata();
      page.getdriver();
      page.checkAmidriving();
    }),
  );
}

function forgetPerson(page: HomePage) {
  page.heldForPerson.releaseAll();
  page.orders.clear();
  Object.assign(page, new HomeState());
  if (page.atWork) page.role = undefined;
}

export async function chooseRole(page: HomePage) {
  const { user } = page.gv;
  page.isBusiness = !!user?.shopkey;
  page.isDriver = !!user?.driver;
  page.loading = !!user;
  const saved = user ? await page.heldForPerson.latest('role', page.storage.get(SAVED_ROLE)) : null;
  const role = roleFor(saved, user);
  loadPanel(page, role);
  showRole(page, role);
}

export async function switchRole(page: HomePage) {
  const { gv, messages, heldForPerson } = page;
  if (!gv.user) return;
  const question = messages.sheet({ header: 'Select user type to use servora', buttons: roleChoices(gv.user) });
  const choice = await heldForPerson.latest('role switch', question);
  if (!choice || choice === page.role) return;

  page.presentLoading(ROLE_CHANGE_MS);
  // 'business_select' is no `Role`, so it becomes 'business' before anything is loaded or shown.
  const role = choice === 'business_select' ? 'business' : choice;
  if (choice === 'business_select') void page.switchShop();
  loadPanel(page, role);
  await heldForPerson.wait('role change', ROLE_CHANGE_MS);
  showRole(page, role);
  page.savecont();
}

export function settleBackground(page: HomePage) {
  // Released first, so that a wait begun at work cannot set the flag after the other branch has
  // cleared it.
  page.heldForPerson.release('blackout');
  if (page.atWork) page.heldForPerson.after('blackout', BLACKOUT_MS, () => (page.afterUserTypeChanged = true));
  else page.afterUserTypeChanged = false;
}

export function reloadOrders(page: HomePage) {
  page.dpcount_personal = page.dpcount_driver = PAGE_SIZE;
  page.orders.clear();
  page.orderlist = [];
  page.loading = true;
  page.getpersonal();
}

export async function seeMore(page: HomePage) {
  const forDriver = page.role === 'driver';
  page.loadingmore = true;
  await page.heldForPerson.wait('more', 1000);
  page[forDriver ? 'dpcount_driver' : 'dpcount_personal'] += PAGE_SIZE;
  loadPanel(page, forDriver ? 'driver' : 'personal');
}

function loadPanel(page: HomePage, role: Role) {
  if (role === 'personal') page.getpersonal();
  if (role === 'driver') page.getdriverdata();
}

function showRole(page: HomePage, role: Role) {
  page.role = page.gv.homeShowCont = role;
  void page.getpinnednews();
  page.afterSwichedUserType();
}
