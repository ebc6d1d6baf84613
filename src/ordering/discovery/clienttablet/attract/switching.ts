// Between the attract screen and the menu.
import { updateCart } from '../cart';
import type { ClienttabletPage } from '../clienttablet.page';

/** Ms without a touch until the attract screen returns. */
const touchToStartCounter = 5 * 60_000;
const SWITCH_MS = 1000;

export function setTouchToStartInterval(page: ClienttabletPage) {
  page.held.open('idle', () => page.idle.watch(touchToStartCounter, () => showAttractScreen(page)));
}

export function touchToStartOrder(page: ClienttabletPage) {
  if (page.clientTabletLock || page.loading() || !page.lockerClickable) return;
  switchScreen(page, true);
  page.slide = 0;
  setTouchToStartInterval(page);
  updateCart(page);
}

/** Also in the middle of a fade: a lock does not wait. The cart stays. */
export function showAttractScreen(page: ClienttabletPage) {
  page.heldForGuests.releaseAll();
  if (page.touchToStart || page.touchToStartFadeOut) switchScreen(page, false);
}

export function switchScreen(page: ClienttabletPage, showsMenu: boolean) {
  page.held.release('fade');
  if (!page.options().activeAnimation) {
    page.touchToStart = page.touchToStartFadeOut = showsMenu;
    return;
  }
  page.flag('switching', SWITCH_MS);
  if (showsMenu) {
    page.touchToStartFadeOut = true;
    page.held.after('fade', 550, () => (page.touchToStart = true));
  } else {
    page.touchToStart = false;
    page.held.after('fade', 100, () => (page.touchToStartFadeOut = false));
  }
}
