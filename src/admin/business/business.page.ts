import { Component, inject, type OnDestroy } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { GlobalVarService } from '#app';
import { Database, type Doc, Held, Shell } from '#platform';
import { type Shop, shopAddress } from '#records';
import { Dialogs, Messages, modal } from '#ui';
import { copyClipboard } from '#ui/dial';
import { UiModule } from '#ui/controls';
import { ListParts, PagedList, type Refresher } from '../lists/parts';
import { ShopMembers } from '../shop-members';
import * as actions from './shop-actions';
import { listingOf, type ShopListType, statusCounts, TABS } from './shop-lists';
import { ShopRowComponent } from './shop-row.component';

const shopmemberModal = modal(() => import('../shopmember/shopmember.page').then(m => m.ShopmemberPage));

/** Every shop on the platform, for its administrators. */
@Component({
  selector: 'app-business',
  imports: [UiModule, ListParts, ShopRowComponent],
  templateUrl: './business.page.html',
  styleUrl: './business.page.scss',
})
export class BusinessPage implements OnDestroy {
  readonly gv = inject(GlobalVarService);
  readonly db = inject(Database);
  readonly shopMembers = inject(ShopMembers);
  readonly shell = inject(Shell);
  private readonly dialogs = inject(Dialogs);
  private readonly nav = inject(NavController);

  readonly tabs = TABS;
  type: ShopListType = 'search';
  searchstr = '';
  readonly day = new Date().getDay();
  readonly list = new PagedList<Shop>(this.db);
  readonly messages = inject(Messages).withDefaults({ toast: { duration: 2200 } });
  private readonly held = new Held();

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
    return this.list.show(listingOf(type, this.searchstr));
  }

  search(text: string | null | undefined) {
    this.searchstr = text ?? '';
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
    await (this.isEndless ? this.list.more() : this.getdata());
    refresher.complete();
  }

  updatestate(row: Doc<Shop>) {
    return actions.updatestate(this, row);
  }

  changeowner(row: Doc<Shop>) {
    return actions.changeowner(this, row);
  }

  async showmember({ id, data }: Doc<Shop>) {
    const { aborted } = await this.dialogs.open(this.held, shopmemberModal, { key: id, memberskey: data.members ?? [] });
    if (!aborted) await actions.showPeople(this, id);
  }

  itemcountUpdate(row: Doc<Shop>) {
    return actions.itemcountUpdate(this, row);
  }

  deliveryToggle(row: Doc<Shop>) {
    return actions.flip(this, row, 'deliverable');
  }

  takeawayToggle(row: Doc<Shop>) {
    return actions.flip(this, row, 'takeawayable');
  }

  dineinToggle(row: Doc<Shop>) {
    return actions.flip(this, row, 'dineinable');
  }

  apppay(row: Doc<Shop>) {
    return actions.flip(this, row, 'appPayable');
  }

  shoppay(row: Doc<Shop>) {
    return actions.flip(this, row, 'shopPayable');
  }

  openshop({ id, data }: Doc<Shop>) {
    return this.nav.navigateForward(shopAddress(id, data.name || 'Shop'));
  }

  edit({ id }: Doc<Shop>) {
    return this.nav.navigateForward(['/home/list/addshop', id, 'adm']);
  }

  addtoshoplist(row: Doc<Shop>) {
    return actions.addtoshoplist(this, row);
  }

  copyClipboard(text: string) {
    return copyClipboard(this, text);
  }
}
