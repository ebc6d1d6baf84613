import { ORDER_TYPE } from '#ordering/cart';
import { type Doc, isUnreachable } from '#platform';
import { describeTable, docIn, type MenuItem, menuPath, type Query, type Shop, shopPath, tableTimersPath, windowsOf } from '#records';
import { whileShown } from '#ui';
import { fetchNextScreens } from './hand-off';
import { takeGroups, watchBuffet } from './menu/group-bar';
import { showMenu } from './menu/show-menu';
import { USUAL_PAX } from './shop-state';
import type { ShopPage } from './shop.page';

/** How long the first pictures have the connection to themselves. */
const PICTURES_FIRST_MS = 600;

/**
 * Reads a shop's document and its menu. Without a connection, what was read before on this page will do.
 * Whoever edits the menu then gets the device's copy, which holds the edits that are still queued.
 */
export class ShopReader {
  private readonly known = new Map<string, unknown>();

  constructor(private readonly page: ShopPage) {}

  shop() {
    const path = shopPath(this.page.key);
    const { db } = this.page;
    return this.read(path, this.keepsCopy ? db.current(path) : db.get(path, { serverOnly: true }));
  }

  menu() {
    const collection = menuPath(this.page.key);
    const query: Query<MenuItem> = { collection, orderBy: ['price_pickup', 'name'] };
    const { db } = this.page;
    return this.read(collection, this.keepsCopy ? db.currentList(query) : db.list(query, { serverOnly: true }));
  }

  /** A cache that lives in memory keeps only what a live query covers. */
  keepCopy() {
    const { db, held, key } = this.page;
    if (held.has('menuCopy')) return;
    const error = (error: Error) => {
      console.warn('Edits made without a connection will show only later.', error);
      held.release('menuCopy');
    };
    held.open('menuCopy', () => db.watch({ collection: menuPath(key) }, { next: () => undefined, error }));
  }

  private get keepsCopy() {
    return this.page.held.has('menuCopy');
  }

  private async read<T>(path: string, reading: Promise<T>): Promise<T> {
    try {
      this.known.set(path, await reading);
    } catch (error) {
      if (!isUnreachable(error) || !this.known.has(path)) throw error;
    }
    return this.known.get(path) as T;
  }
}

/** A later load takes over from this one, whose answers are then dropped. */
export async function loadShop(page: ShopPage) {
  const { gv, held, reader } = page;
  held.release('menu', 'menuCopy', 'flexgroupcatsnap', 'pax', 'limittimeLiveCheckInterval');
  page.startLoading();

  // Asked for at once, as every round trip counts on a phone. Its failure is heard when its turn comes.
  const menu = reader.menu();
  menu.catch(() => undefined);

  const reading = Promise.all([reader.shop(), page.storage.get(ORDER_TYPE), page.authdata.knownUser()]);
  const answers = await held.latest('shop', reading).catch(error => page.fail('unreadable', error));
  if (!answers) return;
  const [shop, storedType] = answers;
  if (!shop) return page.fail('missing');
  if (page.do && page.atTable && shop.POS_options?.blockTableOrderUrl) return refuseEntry(page);

  gv.pickup ??= storedType ?? 'pickup';
  takeShop(page, shop);
  page.reOrdertype();
  takeGroups(page, shop);
  watchTable(page);
  page.loaded$.next(shop);
  void page.vote.wannaOrderCount();
  await loadMenu(page, menu);
}

/** After the shop's own people have changed it. Nobody has entered, so nothing pops up. */
export async function refreshShop(page: ShopPage) {
  const shop = await page.held.latest('shop', page.reader.shop()).catch(error => page.fail('unreadable', error));
  if (!shop) return;
  takeShop(page, shop);
  takeGroups(page, shop);
  await page.getmenu();
}

/** A list that is on the screen stays there meanwhile: drawing hundreds of dishes anew after each edit takes seconds. */
export async function loadMenu(page: ShopPage, reading: Promise<Doc<MenuItem>[]>) {
  const documents = await page.held.latest('menu', reading).catch(error => page.fail('unreadable', error));
  if (!documents) return;
  if (page.viewer.member || page.viewer.admin) page.reader.keepCopy();
  showMenu(page, documents);
  page.loading = false;
  page.failure = undefined;
  page.limittimeLiveChecker();
  page.held.after('fetchAhead', PICTURES_FIRST_MS, () => fetchNextScreens(page));
  if (page.gv.afterAddmenu) {
    page.gv.afterAddmenu = false;
    void page.addMenu();
  }
}

/** The small records that staff change while the guests sit at their table. */
export function watchTable(page: ShopPage) {
  if (!page.atTable) return;
  const { useTablePax, testfeature } = page.shopdata ?? {};
  if (page.useFlexGroupCat) watchBuffet(page);
  if (useTablePax || testfeature?.tablePax || testfeature?.tableTimer) watchGuestCount(page);
}

function watchGuestCount(page: ShopPage) {
  page.held.open('pax', () =>
    page.db.watchDoc(docIn(tableTimersPath(page.key), page.scannedQR), {
      next: timer => (page.pax = timer?.pax || USUAL_PAX),
      error: error => console.warn('The guest count stays as it is.', error),
    }),
  );
}

function takeShop(page: ShopPage, shop: Shop) {
  const { gv } = page;
  page.shopdata = shop;
  page.title = shop.name ?? page.title;
  page.limittime = windowsOf(shop);
  page.shopnotice = shop.notice ?? '';
  page.formnotice = shop.notice_form ?? '';
  page.autoPopupNotice = !!shop.notice_autopopup;
  page.ratingAvg = shop.reviews?.ratingavg ?? 0;
  page.maxreviewcount = shop.reviews?.ratingcount ?? 0;
  page.checkOpen();

  const table = describeTable(shop.gridSet, page.scannedQR);
  if (page.scannedQR) gv.tableorderShoptit ||= page.title;
  gv.directorderTableName = table.name;
  gv.directorderTableType = table.type;
  const asksForNumber = !gv.user && page.atTable && table.type === 'dinein';
  page.tableOrderCustomerInfo = (asksForNumber && shop.POS_options?.tableOrderCustomerInfo) || 0;
}

async function refuseEntry(page: ShopPage) {
  page.fail('refused');
  page.gv.directorderTable = null;
  const alert = page.messages.alert({
    header: 'Wrong Access',
    message: 'Please access it with scanning table order QR code',
    backdropDismiss: false,
    buttons: ['Home'],
  });
  if (await whileShown(page.held, 'refusal', alert)) await page.navCtrl.navigateRoot('/home');
}
