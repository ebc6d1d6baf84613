/*
 * Keeps the board up to the shop's document, its menu, its buffets and the calls from its tables.
 * start opens the feeds; each shop document goes through takeShop, which copies the settings to
 * the board and then opens the feeds that depend on them. The menu is built once both the shop and
 * the menu items are there, whichever comes first. Answers about buffets and calls are stored on
 * the board before the events that tell of them.
 */
import { type Doc, keepWatching, keepWatchingAll, keepWatchingDoc, type QueryResult } from '#platform';
import {
  categoriesOf,
  DOCUMENT_ID,
  flexGroupsPath,
  isEqual,
  type MenuItem,
  menuPath,
  printsDocketsAutomatically,
  type Query,
  sellsByUnit,
  type Shop,
  shopPath,
  type TableCall,
  tableCallsPath,
  tableNumber,
} from '#records';
import { hasLayout } from '#records/layout';
import type { Board } from '../../board';
import type { BoardState } from '../board-state';
import * as events from '../events';
import { boardMenu } from './board-menu';
import { dateChangeChecker } from './days';

/** So many documents a query can name. */
const MOST_IDS = 30;

/** Opens the feeds anew and shows today. What is on the screen stays until they have answered. */
export function start(board: Board) {
  const { shopkey, shopname } = board.gv.user ?? {};
  if (!shopkey) return;
  if (shopname) board.shopname = shopname;

  let items: Doc<MenuItem>[] | undefined;
  // Runs after every answer of either feed, and does nothing until both have delivered. A later
  // change of the shop alone therefore builds the menu again from the items kept here.
  const buildMenu = () => {
    if (!items || !board.shopdata) return;
    Object.assign(board, boardMenu(items, board.shopdata));
    board.menusLoading = false;
  };

  // The first shop document after a start opens the day even if the reset hour is what it was.
  // After that only a new hour does, say when 0 becomes 4, so that other settings do not throw
  // staff back to today.
  let isFirst = true;
  // takeShop and followCalls leave alone what is still held, so without this release a new start
  // would keep the old listeners.
  board.held.release('buffets', 'table calls');
  // The buffets are opened again only if the shop's settings ask for them. Otherwise nothing else
  // would take back an earlier note that this feed is not live.
  board.connection.note('buffets', true);
  board.held.open('shop', () =>
    board.authdata.shop$.subscribe(shop => {
      // Undefined and another shop's document are passed over. Null goes on and counts as a shop
      // without settings, which puts every field on its default.
      if (shop === undefined || (shop && shop.id !== shopkey)) return;
      // Read before takeShop overwrites it, for the comparison below.
      const { resettime } = board;
      takeShop(board, shopkey, shop?.data ?? {});
      buildMenu();
      if (isFirst || resettime !== board.resettime) dateChangeChecker(board);
      isFirst = false;
    }),
  );
  // The session delivers the shop; this only hears whether the server still answers for it.
  board.held.open('settings', () =>
    keepWatchingDoc(board.db, shopPath(shopkey), { next: () => undefined, live: isLive => board.connection.note('settings', isLive) }),
  );
  follow(board, 'menu', { collection: menuPath(shopkey), orderBy: ['name'] }, ({ docs }) => {
    items = docs;
    buildMenu();
  });
}

/** Anybody can write a call, also for tables that there are not. Without a layout, the latest calls have to do. */
function followCalls(board: Board, shopkey: string, shop: Shop) {
  const layout = hasLayout(shop) ? board.savedGridTables : [];
  // Cells for which tableNumber gives nothing drop out here. The rest become text, because they
  // are compared with document ids.
  const tables = layout.flatMap(({ tblno }) => tableNumber(tblno) ?? []).map(String);
  // This runs with every shop document, so the listener is replaced only when the list of tables
  // differs.
  if (board.held.has('table calls') && isEqual(tables, board.calledTables)) return;
  board.calledTables = tables;
  const collection = tableCallsPath(shopkey);
  // 65 tables make three parts of 30, 30 and 5. No tables make no part, and the query for the
  // latest 100 calls takes over.
  const parts = Array.from({ length: Math.ceil(tables.length / MOST_IDS) }, (_, at) => tables.slice(at * MOST_IDS, (at + 1) * MOST_IDS));
  const queries: Query<TableCall>[] = parts.length
    ? parts.map(ids => ({ collection, where: [[DOCUMENT_ID, 'in', ids]] }))
    : [{ collection, orderBy: [['createdDate', 'desc']], limit: 100 }];
  board.held.open('table calls', () =>
    keepWatchingAll(board.db, queries, {
      next: calls => takeCalls(board, calls),
      live: isLive => board.connection.note('table calls', isLive),
    }),
  );
}

function follow<T>(board: Board, name: string, query: Query<T>, next: (result: QueryResult<T>) => void) {
  board.held.open(name, () => keepWatching(board.db, query, { next, live: isLive => board.connection.note(name, isLive) }));
}

/** A setting that is switched off goes off on the board at once. */
function shopFields(shop: Shop) {
  const POSTYPE = shop.POSTYPE || false;
  const printers = Array.isArray(shop.printer_setting) ? shop.printer_setting : [];
  return {
    shopdata: shop,
    POSTYPE,
    KDS: !!shop.KDS,
    POS_options: shop.POS_options,
    addorder_option: shop.addorder_option ?? null,
    printer_setting: printers,
    printStatus: printers.some(printer => printer.docket),
    autokitchenprint: printsDocketsAutomatically(shop),
    showcashdrawer: !!POSTYPE && !!shop.showcashdrawer,
    lockCashdrawer: !!POSTYPE && !!shop.lockCashdrawer,
    surchargerate: (POSTYPE && Number(shop.surcharge)) || 0,
    favTools: shop.favTools ?? {},
    market: sellsByUnit(shop),
    setTableorderPassword: !!shop.setTableorderPassword,
    preparingTime: shop.preparingTime,
    preparingTimeDisplay: shop.preparingTimeDisplay ?? {},
    timerServerOptions: shop.timerServerOptions ?? {},
    orderedCategories: categoriesOf(shop),
    groupfunc: !!shop.groupCateFunc,
    limittime: shop.limittime,
    happyhour: shop.happyhour,
    plateitem: shop.plateitem ?? null,
    plateitemList: shop.plateitemList ?? [],
    plateitemGroupCate: shop.plateitemGroupCate ?? [],
    resettime: Number(shop.resettime) || 0,
  } satisfies Partial<BoardState>;
}

function takeShop(board: Board, shopkey: string, shop: Shop) {
  // Must be read before the new fields are assigned. Until a shop has been taken it is no type at
  // all, so the first document of a shop that is not of type 'table' clears the selection too;
  // later ones do so only when the type changes.
  const knownType = board.shopdata && board.POSTYPE;
  Object.assign(board, shopFields(shop));
  if (board.POSTYPE !== 'table' && board.POSTYPE !== knownType) {
    board.selectedstate = board.selectedtable = board.filterType = null;
    board.selectedtableName = '';
  }
  if ((shop.useFlexGroupCat || shop.testfeature?.flexgroupcat) && !board.held.has('buffets'))
    follow(board, 'buffets', { collection: flexGroupsPath(shopkey) }, ({ docs }) => {
      board.flexGroups = docs;
      events.tableMarksChanged(board);
    });
  board.shopinfoLoading = false;
  events.shopChanged(board);
  followCalls(board, shopkey, shop);
}

function takeCalls(board: Board, calls: Doc<TableCall>[]) {
  // Compares with the calls of the answer before, so it must run before they are replaced. A call
  // counts when it turns from off to on: one that stays on is not new, while one that was cleared
  // and set again is. A table not known before counts as off.
  const hasNew = calls.some(({ id, data }) => {
    const before = board.tablecalls.find(call => call.id === id)?.data;
    return (data.call && !before?.call) || (data.checkout && !before?.checkout);
  });
  board.tablecalls = calls;
  events.tableMarksChanged(board);
  if (hasNew) events.tableCalled(board);
}
