import { Component, inject, Input, type OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonReorder } from '@ionic/angular/ion-reorder';
import { IonReorderGroup } from '@ionic/angular/ion-reorder-group';
import { checkmark, filter, grid, reorderThree, trash, trashOutline } from 'ionicons/icons';
import { GlobalVarService } from '#app';
import { Database } from '#platform';
import { isOwner, type ShoplistEntry, userPath } from '#records';
import { Dialogs, type Inputs, Messages, orderBy, PictureDirective, tellFailure, useIcons } from '#ui';
import { listPermissions } from '../permissions';
import { initialsOf, inOrderOf, standsUnder } from './shop-list';

useIcons({ checkmark, filter, grid, reorderThree, trash, trashOutline });

/** The shop switcher. It closes with the chosen entry, which its opener applies. */
@Component({
  selector: 'app-usertype',
  imports: [IonButton, IonIcon, IonReorder, IonReorderGroup, PictureDirective],
  templateUrl: './usertype.component.html',
  styleUrl: './usertype.component.scss',
  host: { '(document:keydown)': 'handleKeyPress($event)' },
})
export class UsertypeComponent implements OnInit {
  declare readonly opensWith: Inputs<UsertypeComponent, 'shoplist'>;

  /** As shown. It is only ever replaced, because the list handed in is the user's own. */
  @Input() shoplist: ShoplistEntry[] = [];
  declare readonly closesWith: { shop: ShoplistEntry | null };

  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);

  abcsorting = false;
  reorderMode = false;
  removeShopMode = false;
  keypadToggle = false;
  /** The letter or digit that filters the list; empty without a filter. */
  pressedKey = '';
  quickList: string[] = [];
  readonly listPermissions = listPermissions;

  get developer() {
    return !!this.gv.user?.developer;
  }

  get isLong() {
    return this.shoplist.length > 10;
  }

  ngOnInit() {
    this.getQuickMap();
  }

  isCurrent({ shopkey, role }: ShoplistEntry) {
    return shopkey === this.gv.user?.shopkey && role === this.gv.user.shopowner;
  }

  roleOf({ role }: ShoplistEntry) {
    return isOwner(role) ? 'owner' : role || '';
  }

  /** The letter that heads a row of the alphabetical list. */
  headingAt(position: number) {
    if (!this.abcsorting || !this.isLong || this.pressedKey) return undefined;
    const [previous, own] = [position - 1, position].map(at => this.shoplist[at]?.shopname?.charAt(0));
    return own === previous ? undefined : own;
  }

  getQuickMap() {
    this.quickList = initialsOf(this.shoplist);
  }

  /** The key's code gives its Latin letter whatever the keyboard's language. */
  handleKeyPress({ keyCode, key }: Pick<KeyboardEvent, 'keyCode' | 'key'>) {
    this.getPressedKey(keyCode >= 65 && keyCode <= 90 ? String.fromCharCode(keyCode) : key);
  }

  getPressedKey(key: string) {
    const letter = key.toLowerCase();
    if (/^[a-z\d]$/.test(letter)) this.pressedKey = letter === this.pressedKey ? '' : letter;
  }

  findMatchedShopname(shopname: string | undefined) {
    return !this.pressedKey || standsUnder(shopname, this.pressedKey);
  }

  sortingfunc() {
    this.abcsorting = !this.abcsorting;
    this.shoplist = orderBy(this.shoplist, this.abcsorting ? 'shopname' : 'index');
  }

  toggleReorderMode() {
    if (this.abcsorting) this.sortingfunc();
    this.reorderMode = !this.reorderMode;
  }

  toggleRemoveShop() {
    this.removeShopMode = !this.removeShopMode;
  }

  doReorder({ detail: { from, to, complete } }: { detail: { from: number; to: number; complete(moveElements: false): unknown } }) {
    this.shoplist = this.shoplist.toSpliced(from, 1).toSpliced(to, 0, this.shoplist[from]);
    complete(false);
  }

  async saveorder() {
    const shown = this.shoplist;
    const saved = await this.changeStoredList(stored => inOrderOf(shown, stored));
    if (!saved) return;
    this.shoplist = saved;
    this.reorderMode = false;
  }

  async removeShop(position: number) {
    const { shopkey, shopname } = this.shoplist[position];
    const message = 'Remove the store from the list.\n관리자용. 가게 직원 여부는 처리하지 않음.';
    if (!(await this.messages.confirm({ header: 'Remove Shop', subHeader: shopname, message, ok: 'Remove' }))) return;
    if (!(await this.changeStoredList(stored => stored.filter(entry => entry.shopkey !== shopkey)))) return;
    this.presentToast(`${shopname} has been removed.`);
    await this.dialogs.close(this, { shop: null });
  }

  selectShop(shop: ShoplistEntry) {
    if (!this.reorderMode) void this.dialogs.close(this, { shop });
  }

  /** Works on the list as it is stored: owners change their members' entries at any time. Undefined when it failed. */
  private async changeStoredList(change: (stored: ShoplistEntry[]) => ShoplistEntry[]) {
    if (!this.gv.user) return undefined;
    const path = userPath(this.gv.user.uid);
    try {
      return await this.db.transaction(async transaction => {
        const shoplist = change((await transaction.get(path))?.shoplist ?? []);
        transaction.update(path, { shoplist });
        return shoplist;
      });
    } catch (error) {
      tellFailure(this.messages, 'The list could not be saved.', error);
      return undefined;
    }
  }

  private presentToast(message: string) {
    this.messages.toast(message, { duration: 2500 });
  }
}
