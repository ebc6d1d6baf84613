/*
 * Feeds the menu panel. Two watches, for the items and for the table's buffet, write into signals,
 * and computed signals derive from these the priced menu, the offered groups and finally the
 * sections in view. The guests' choice of group and category is kept here too, and falls back to
 * the first group and "All" whenever the offer changes under it. The table needs its `shopkey`
 * before `getMenu`, and `ordersAt` as well before `followBuffet`.
 */
import { computed, ElementRef, inject, signal } from '@angular/core';
import { windowAlert, windowStates } from '#menu/listing';
import { keepWatching, keepWatchingDoc, type QueryResult } from '#platform';
import {
  docIn,
  flexGroupsPath,
  type GroupCategory,
  hasBuffet,
  type LimitTime,
  type MenuItem,
  menuPath,
  shopClock,
  type TableFlexGroup,
} from '#records';
import { ticking } from '#ui/clock';
import type { GuestTable } from '../guest-table';
import { keepUnchanged, menuViewOf, offeredGroups, tabletMenu } from './listing';

/** What the table is offered now, and what of it the guests have chosen to see. */
export class GuestMenu {
  readonly host = inject<ElementRef<HTMLElement>>(ElementRef, { optional: true })?.nativeElement;

  /** Staff have opened the buffet to this table. */
  readonly flexGroupCatShow = signal(false);
  private readonly windows = ticking(now => windowStates(this.table.shop(), shopClock(this.table.shop(), now)));
  /**
   * The current time is no signal, so reading `windows` is what makes the menu rebuild when a time
   * window changes state. Without that line, prices and offers would stay as they were until the
   * shop, the stored items or the order type changed.
   */
  readonly menus = keepUnchanged(() => {
    this.windows();
    const shop = this.table.shop();
    return tabletMenu(this.table.storedMenu() ?? [], shop, this.table.pickup(), shopClock(shop, new Date()));
  });
  readonly groupCate = computed(() => offeredGroups(this.table.shop(), this.flexGroupCatShow()));
  /** A slug; the first group stands in for none, and for one that is no longer offered. */
  readonly chosenGroup = signal<string | undefined>(undefined);
  /**
   * Undefined only when no group is offered at all.
   */
  readonly selectedgroup = computed(() => this.groupCate().find(({ slug }) => slug === this.chosenGroup()) ?? this.groupCate().at(0));
  readonly selectedCat = signal('All');
  readonly menuView = computed(() => menuViewOf(this.menus(), this.table.shop(), this.selectedgroup(), this.selectedCat()));

  constructor(private readonly table: GuestTable) {}

  getMenu() {
    const { held, db, shopkey, storedMenu } = this.table;
    const next = ({ docs, changes, fromCache }: QueryResult<MenuItem>) => {
      // A device that knows no items yet does not know that there are none.
      if (fromCache && !docs.length) return;
      storedMenu.set(docs);
      // A result without changed documents leaves the guests where they are. Any real change takes
      // them back to the start, since their category may be gone.
      if (!changes.length) return;
      this.chosenGroup.set(undefined);
      this.selectedCat.set('All');
    };
    held.open('menu', () => keepWatching(db, { collection: menuPath(shopkey), orderBy: ['name'] }, { next }));
  }

  /**
   * May be called again after each change of the shop: an open watch is kept, along with the path
   * and the `closed` callback of the call that opened it.
   */
  followBuffet(closed: () => void) {
    const { held, db, shopkey, ordersAt } = this.table;
    const { useFlexGroupCat, testfeature } = this.table.shop();
    const next = (buffet?: TableFlexGroup) => {
      const isOpen = hasBuffet(buffet, new Date());
      // Without this return, each update of the buffet document would throw the guests out of the
      // category they are looking at.
      if (isOpen === this.flexGroupCatShow()) return;
      this.flexGroupCatShow.set(isOpen);
      this.clickGroupCat(undefined);
      // The signal is already set here, so `selectedgroup` is the group that remains after the
      // closing. With none left, there is no toast.
      if (!isOpen && this.selectedgroup()) this.table.presentToast('Buffet category has been closed.');
      if (!isOpen) closed();
    };
    if (!useFlexGroupCat && !testfeature?.flexgroupcat) {
      held.release('buffet');
      // Switched off in the settings, the buffet goes through the same steps as one without a
      // document.
      next();
    } else if (!held.has('buffet')) {
      held.open('buffet', () => keepWatchingDoc(db, docIn(flexGroupsPath(shopkey), ordersAt!), { next }));
    }
  }

  clickGroupCat(group: GroupCategory | undefined) {
    this.chosenGroup.set(group?.slug);
    this.showcate('All');
  }

  /**
   * Scrolls back to the top, as the new list would otherwise open at the old one's position.
   */
  showcate(slug: string) {
    this.selectedCat.set(slug);
    this.host?.querySelector('app-tablet-menu .list')?.scrollTo(0, 0);
  }

  limittimeInfo(window: LimitTime) {
    this.table.tell(windowAlert(window));
  }
}
