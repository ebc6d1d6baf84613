import { deviceKeys } from '#app';
import { isEqual } from '#records';
import { askOnce } from '#ui';
import type { AddorderPage } from './addorder.page';
import { entryKeys, type TitleFunction } from './opening';

/** Widths in px from which two panels are shown: when the screen opens, and when the window is changed afterwards. */
const SPLIT_AT_OPENING = 1000;
const SPLIT_AFTER_RESIZE = 740;
const NARROWEST_PANEL = 375;
/** A panel that is dragged this near to its narrowest takes that width. */
const SNAP = 5;

const DISCARD = { header: 'Discard Changes', message: 'Are you sure want to discard all changes?', ok: 'Discard' };

export async function restoreSettings(page: AddorderPage) {
  const { storage } = page;
  const [columns, titfunc, mainAction, sizes, size] = await Promise.all([
    storage.get(entryKeys.columns),
    storage.get(entryKeys.titfunc),
    storage.get(entryKeys.mainAction),
    storage.get(entryKeys.panelsizes),
    storage.get(deviceKeys.panelsize_menu),
  ]);
  page.columns = columns ?? page.columns;
  page.titfunc = titfunc ?? page.titfunc;
  page.mainActionButton = mainAction ?? page.mainActionButton;
  page.panelwidth = sizes?.find(({ shopkey }) => shopkey === page.shopkey)?.panelwidth ?? size ?? 0;
}

export function deviceWidthFunc(page: AddorderPage) {
  page.devWidth = page.platform.width();
  if (page.splitview === null) {
    page.splitview = page.hasTill && page.devWidth >= SPLIT_AT_OPENING;
    page.storage.save(entryKeys.splitview, page.splitview);
  }
  page.activatedView = page.splitview ? '' : page.activatedView || 'menu';
}

/** A keyboard that comes up changes only the height, and must not rearrange the screen. */
export function platformResize(page: AddorderPage) {
  const width = page.platform.width();
  if (width === page.devWidth) return;
  page.panelwidth = 0;
  page.splitview = page.hasTill && width >= SPLIT_AFTER_RESIZE;
  page.deviceWidthFunc();
}

/** The device's back button leads from the cart to the menu, and drops no lines unasked. */
export async function mayGoBack(page: AddorderPage): Promise<boolean> {
  if (page.onCheckout) return false;
  if (page.activatedView === 'cart') page.activatedView = 'menu';
  else if (page.searchmenuToggle) page.resetSearch();
  else return isEqual(page.lines, page.opened) || !!(await askOnce(page.held, 'discard', () => page.messages.confirm(DISCARD)));
  return false;
}

export function fittedPanel(width: number, devWidth: number): number {
  if (width <= NARROWEST_PANEL + SNAP) return NARROWEST_PANEL;
  return width > devWidth - NARROWEST_PANEL + SNAP ? devWidth - NARROWEST_PANEL : width;
}

export async function savePanelsize({ storage, shopkey, panelwidth }: AddorderPage) {
  const others = (await storage.get(entryKeys.panelsizes))?.filter(entry => entry.shopkey !== shopkey) ?? [];
  storage.save(entryKeys.panelsizes, [...others, { shopkey, panelwidth }]);
}

export function switchViewmode(page: AddorderPage) {
  page.viewmode = page.viewmode ? null : 'image';
  page.storage.save(entryKeys.viewmode, page.viewmode);
  if (!page.viewmode) return;
  page.panelwidth = 0;
  void page.savePanelsize_addorder();
}

export async function customColumns(page: AddorderPage) {
  const counts = [4, 5, 6].map(value => ({ text: value === 4 ? 'Default 4' : String(value), value }));
  const columns = await page.messages.sheet({ header: 'Columns', cssClass: 'servoraTheme', buttons: [...counts, 'Cancel'] });
  if (typeof columns === 'number') page.storage.save(entryKeys.columns, (page.columns = columns));
}

export async function titfuncSet(page: AddorderPage) {
  const choice = (text: string, value: TitleFunction) => ({
    text,
    value,
    role: value === page.titfunc ? ('selected' as const) : undefined,
  });
  const chosen = await page.messages.sheet({
    subHeader: 'Touch the title to ...',
    cssClass: 'servoraTheme',
    buttons: [choice('Search Menu', 'searchmenu'), choice('Scroll Top (Mobile Only)', 'scrolltop'), 'Cancel'],
  });
  if (chosen && chosen !== 'Cancel') page.storage.save(entryKeys.titfunc, (page.titfunc = chosen));
}
