import { fromEvent } from 'rxjs';
import type { Doc } from '#platform';
import { type Shop, userPath } from '#records';
import type { RegisterPage } from './register.page';
import { WorkingCopy } from './saving/working-copy';
import { hideOldCodes } from './sections/pos/codes';

/** The session keeps the shop live anyway, so the hub never shows or builds on what was stored an hour ago. */
export function getdata(page: RegisterPage) {
  page.held.open('shop', () => page.authdata.shop$.subscribe(shop => takeShop(page, shop)));
}

function takeShop(page: RegisterPage, shop: Doc<Shop> | null | undefined) {
  page.checked = shop !== undefined;
  if (shop?.id !== page.copy.shopkey) {
    void page.copy.flush();
    page.heldInView.releaseAll();
    page.copy = new WorkingCopy(shop?.id ?? '', page.db, page.messages);
    forgetTables(page);
    if (shop) beginWith(page, shop);
  }
  if (shop) page.copy.follow(shop.data);
}

/** One shop's unsaved floor and its table sets must not be offered to the next. */
function forgetTables(page: RegisterPage) {
  page.layoutDraft = undefined;
  page.gridSetList = [];
  page.qrlist = [];
}

function beginWith(page: RegisterPage, { id, data }: Doc<Shop>) {
  void page.customerScreen.read(id);
  keepShopname(page, data);
  hideOldCodes(page.db, id, data).catch(error => console.warn("The shop's codes stay where they are for now.", error));
}

function keepShopname({ gv: { user }, db }: RegisterPage, { name }: Shop) {
  if (!user || !name || user.shopname === name) return;
  db.update(userPath(user.uid), { shopname: name }).catch(error => console.warn("The user keeps the shop's old name.", error));
}

/** An app that is put away may never see the end of a quiet period. A page that is closed or reloaded ends its writes too, so the browser asks first. */
export function saveWhenHidden(page: RegisterPage) {
  if (typeof document === 'undefined') return;
  page.held.open('hidden', () => fromEvent(document, 'visibilitychange').subscribe(() => void page.copy.flush()));
  page.held.open('closing', () => fromEvent(window, 'beforeunload').subscribe(event => page.copy.isSaving() && event.preventDefault()));
}
