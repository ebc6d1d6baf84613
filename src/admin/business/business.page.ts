/*
 * Lists shops under tabs and lets an administrator act on each. The chosen tab and the search text
 * become a listing, which the paged list loads, and the rows shown come straight from that list.
 * The actions share the same list and holder, so a change made to a shop shows on its row, and
 * destroying the page releases both.
 */
import { Component, inject, type OnDestroy } from '@angular/core';
import { GlobalVarService } from '#app';
import { Database, Held } from '#platform';
import type { Shop } from '#records';
import { UiModule } from '#ui/controls';
import { ListParts, PagedList, type Refresher } from '../lists/parts';
import { ShopActions } from './shop-actions';
import { listingOf, type ShopListType, statusCounts, TABS } from './shop-lists';
import { ShopRowComponent } from './shop-row.component';

/** Every shop on the platform, for its administrators. */
@Component({
  selector: 'app-business',
  imports: [UiModule, ListParts, ShopRowComponent],
  templateUrl: './business.page.html',
  styleUrl: './business.page.scss',
})
export class BusinessPage implements OnDestroy {
  readonly gv = inject(GlobalVarService);
  private readonly held = new Held();

  readonly list = new PagedList<Shop>(inject(Database));
  /**
   * Has to follow `list` and `held`, as fields are set in order and both are passed in here.
   */
  readonly actions = new ShopActions(this.list, this.held);

  readonly tabs = TABS;
  type: ShopListType = 'search';
  searchstr = '';
  readonly day = new Date().getDay();

  get blist() {
    return this.list.rows;
  }

  /** These two lists have no end in sight. */
  get isEndless() {
    return this.type === 'recent' || this.type === '0';
  }

  ngOnDestroy() {
    this.list.release();
    this.held.releaseAll();
  }

  /** An emptied search leaves its last results. */
  async getdata() {
    const listing = listingOf(this.type, this.searchstr);
    if (listing) await this.list.show(listing);
  }

  changeDataType(type: ShopListType = 'search') {
    this.type = type;
    // Unlike getdata, this passes on an undefined listing, so changing to the search tab with
    // nothing to search for empties the rows of the tab before.
    return this.list.show(listingOf(type, this.searchstr));
  }

  search(text: string | null | undefined) {
    this.searchstr = text ?? '';
    // On another tab the text is just kept, and is used once the search tab is chosen.
    if (this.type === 'search') void this.getdata();
  }

  loadMore() {
    this.getTotalCount();
    return this.list.more();
  }

  /** For the console only. */
  getTotalCount() {
    if (this.blist.length) console.debug(statusCounts(this.blist.map(row => row.data)));
  }

  async doRefresh(refresher: Refresher) {
    // The endless lists go on to their next page here, while the others are read again from the
    // start.
    await (this.isEndless ? this.list.more() : this.getdata());
    refresher.complete();
  }
}
