// The start of the page, the live queries that it keeps, and its end.
import { deviceKeys } from '#app';
import { detailModal } from '#ordering/cart';
import { keepWatching, keepWatchingDoc } from '#platform';
import {
  docIn,
  findTable,
  flexGroupsPath,
  menuPath,
  type Shop,
  type TableFlexGroup,
  tableNickname,
  tableNumber,
  tableTimersPath,
} from '#records';
import { whileShown } from '#ui';
import { setTouchToStartInterval, showAttractScreen } from './attract/switching';
import { followCall } from './calls';
import { clearCart, updateCart } from './cart';
import type { ClienttabletPage } from './clienttablet.page';
import { getOrder } from './table-orders';

const REFRESH_PAUSE_MS = 10_000;

export function begin(page: ClienttabletPage) {
  page.gv.clientTablet = true;
  page.held.open('screen', () => page.screen.open(shopkey => void findTableNumber(page, shopkey)));
  setTouchToStartInterval(page);
}

/** Nothing of the table is left for the staff's own orders. */
export function end(page: ClienttabletPage) {
  const { gv } = page;
  page.held.releaseAll();
  page.heldForGuests.releaseAll();
  gv.clientTablet = false;
  if (!page.shopkey) return;
  page.cartLines.clear();
  Object.assign(gv, { directorder: false, directorderTable: null, directorderTableName: null, directorderTableType: null });
  if (gv.nativeShell && gv.user) void page.authdata.initnotification();
}

export function refresh(page: ClienttabletPage) {
  const waitMs = page.refreshed + REFRESH_PAUSE_MS - Date.now();
  if (waitMs >= 0) return page.presentToast(`Please retry in ${Math.max(Math.ceil(waitMs / 1000), 1)}s`);
  page.refreshed = Date.now();
  if (page.tableno !== undefined) getData(page, page.tableno);
}

async function findTableNumber(page: ClienttabletPage, shopkey: string) {
  const { gv, held, storage } = page;
  const known = tableNumber(gv.clientTablet_number ?? (await held.latest('number', storage.get(deviceKeys.clientTablet_number))));
  const tableno = known ?? (await enterCustomerTable(page));
  if (tableno === null) return void page.nav.navigateRoot('/home');
  storage.save(deviceKeys.clientTablet_number, tableno);
  takeTable(page, shopkey, tableno);
}

/** A locked device has nowhere else to go, so it asks until it is told. */
async function enterCustomerTable(page: ClienttabletPage): Promise<number | null> {
  const field = { type: 'number', label: 'Table Number', placeholder: 'Table Number', attributes: { inputmode: 'numeric' } } as const;
  const question = whileShown(page.held, 'table question', page.messages.prompt({ header: 'Enter Table Number', field, ok: 'Enter' }));
  const tableno = tableNumber(await page.held.latest('number', question));
  return tableno === null && page.deviceLock.screen() ? enterCustomerTable(page) : tableno;
}

/** Runs again when the member comes back to this shop: nothing of before stays. */
function takeTable(page: ClienttabletPage, shopkey: string, tableno: number) {
  const { gv, authdata } = page;
  page.screen.lock('tablet', shopkey);
  Object.assign(page, { shopkey, tableno, clientTabletLock: true });
  Object.assign(gv, { clientTablet_number: tableno, directorder: true, directorderTable: tableno });
  page.shopdata.set(undefined);
  page.storedMenu.set(undefined);
  clearCart(page);
  showAttractScreen(page);
  getData(page, tableno);

  // A tablet on a guest's table must not ring for the shop.
  if (gv.nativeShell) for (const topic of [gv.user?.uid, shopkey]) if (topic) void authdata.clearfcm(topic);
  void page.held.latest('width', page.storage.get(deviceKeys.panelsize_menu)).then(width => (page.panelwidth = width ?? 0));
  // Fetched now, so that guests can still order when the network has gone.
  detailModal.load().catch(error => console.warn('The item detail is fetched at the first tap.', error));
  import('./sending').then(({ resume }) => resume(page)).catch(error => console.warn('Earlier orders are sent at the next start.', error));
}

function getData(page: ClienttabletPage, tableno: number) {
  const { held, shopkey } = page;
  held.release('orders', 'timer', 'buffet');
  held.open('shop', () => page.authdata.shop$.subscribe(shop => shop?.id === shopkey && applyShop(page, shop.data, tableno)));
  getMenu(page);
  followCall(page);
}

function getMenu(page: ClienttabletPage) {
  const { held, db, shopkey } = page;
  held.open('menu', () =>
    keepWatching(
      db,
      { collection: menuPath(shopkey), orderBy: ['name'] },
      {
        next: ({ docs, changes, fromCache }) => {
          // A device that knows no items yet does not know that there are none.
          if (fromCache && !docs.length) return;
          page.storedMenu.set(docs);
          if (!changes.length) return;
          page.chosenGroup.set(undefined);
          page.selectedCat.set('All');
        },
      },
    ),
  );
}

function applyShop(page: ClienttabletPage, shop: Shop, tableno: number) {
  const { gv, held } = page;
  const cell = findTable(shop.gridSet, tableno);
  if (page.shop().resettime !== shop.resettime) held.release('orders');
  page.shopdata.set(shop);

  if (cell?.clientTabletLock && !page.clientTabletLock) showAttractScreen(page);
  if (cell) page.clientTabletLock = cell.clientTabletLock ?? false;

  const pickup = cell?.ordertype === 'takeaway' ? 'pickup' : cell?.ordertype || 'dinein';
  Object.assign(gv, { pickup, directorderTableName: tableNickname(cell?.name), directorderTableType: cell?.ordertype || null });
  if (pickup !== page.pickup()) {
    page.pickup.set(pickup);
    // An open item would go into the cart at the other type's price.
    page.dialogs.dismiss(page.heldForGuests, detailModal);
    updateCart(page);
  }
  if (pickup !== 'dinein') page.switchPanel('cart');

  if (!held.has('orders')) getOrder(page, tableno);
  getTableTimer(page, shop, tableno);
  followBuffet(page, shop, tableno);
}

export const usesTableTimer = (shop: Shop) => !!(shop.useTableTimer || shop.testfeature?.tableTimer);

function getTableTimer(page: ClienttabletPage, shop: Shop, tableno: number) {
  const { held, db, shopkey } = page;
  const isWanted = (usesTableTimer(shop) && shop.timerServerOptions?.showCustomerTablet) || shop.useTablePax || shop.testfeature?.tablePax;
  if (!isWanted) {
    held.release('timer');
    page.tableTimer = null;
  } else if (!held.has('timer')) {
    held.open('timer', () =>
      keepWatchingDoc(db, docIn(tableTimersPath(shopkey), tableno), { next: timer => (page.tableTimer = timer ?? null) }),
    );
  }
}

function followBuffet(page: ClienttabletPage, shop: Shop, tableno: number) {
  const { held, db, shopkey } = page;
  const next = (buffet?: TableFlexGroup) => {
    const isOpen = !!buffet?.open;
    if (isOpen === page.flexGroupCatShow()) return;
    page.flexGroupCatShow.set(isOpen);
    page.clickGroupCat(undefined);
    if (!isOpen && page.selectedgroup()) page.presentToast('Buffet category has been closed.');
  };
  if (!shop.useFlexGroupCat && !shop.testfeature?.flexgroupcat) {
    held.release('buffet');
    next();
  } else if (!held.has('buffet')) {
    held.open('buffet', () => keepWatchingDoc(db, docIn(flexGroupsPath(shopkey), tableno), { next }));
  }
}
