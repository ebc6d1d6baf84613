/*
 * Edits the gift card settings in the shop's own document: whether sharing is on, which partner
 * shops take part, and the minimum purchase. Loading fills the form from the document. The sharing
 * switch is written at once, whereas partners and minimum stay in the form until they are saved
 * together. A search offers shops, and choosing one adds it to the partners or takes it out again.
 */
import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { GlobalVarService } from '#app';
import { Database, type Doc, Held } from '#platform';
import { type GiftcardSettings, type Shop, shopPath } from '#records';
import { shopsMatching } from '#records/shop-search';
import { Dialogs, Messages, tellFailure, tellIfQueued } from '#ui';
import { UiModule } from '#ui/controls';
import { isOn, switchBack, type Switched } from '#ui/editing';
import { ShopChoiceComponent } from '../../shop-choice.component';

/** Where the cards that the shop sells online are accepted, and the least that one may be worth. */
@Component({
  selector: 'app-giftcard-setting',
  imports: [UiModule, IonSearchbar, ShopChoiceComponent],
  templateUrl: './giftcard-setting.component.html',
  styleUrl: './giftcard-setting.component.scss',
})
export class GiftcardSettingComponent implements OnInit {
  state: 'loading' | 'loaded' | 'failed' = 'loading';
  giftcardSharing = false;
  searchKeyword = '';
  blist: Doc<Shop>[] = [];
  readonly countStandard = 30;
  /**
   * Runs parallel to `shopnames`: the same position means the same shop, so every change must
   * touch both arrays.
   */
  shopkeys: string[] = [];
  shopnames: string[] = [];
  /**
   * Text, as the input holds it. An empty one is stored as 0, and a stored 0 is shown as empty
   * again.
   */
  minPurchaseAmount = '';

  private readonly held = new Held(inject(DestroyRef));
  private readonly db = inject(Database);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);

  private readonly shop = shopPath(inject(GlobalVarService).user?.shopkey ?? '');

  ngOnInit() {
    void this.load();
  }

  async load() {
    try {
      // A missing document or one without gift card settings counts as sharing turned off.
      this.show((await this.db.current(this.shop))?.giftcard ?? {});
      this.state = 'loaded';
    } catch {
      this.state = 'failed';
    }
  }

  async toggleGiftcardShare(event: Switched) {
    const sharing = isOn(event);
    try {
      // The dotted key changes this one field and leaves the partners and the minimum beside it
      // alone.
      tellIfQueued(this.messages, await this.db.update(this.shop, { 'giftcard.sharing': sharing }));
    } catch (error) {
      // The switch has already moved by now, so a failed write has to move it back. Returning here
      // also skips the reload.
      switchBack(event);
      return tellFailure(this.messages, 'The sharing was not changed.', error);
    }
    // Reads the stored settings again. When sharing is on, they replace partners and a minimum
    // that were changed in the form but not saved.
    await this.load();
  }

  async searchShop(text: string) {
    this.searchKeyword = text;
    // Cleared before the query, so that results of the previous text do not stand under the new
    // one, even if the search fails.
    this.blist = [];
    const query = shopsMatching(text, this.countStandard);
    try {
      // Without a query, an empty list takes the same way as a real search, under the same key.
      this.blist = await this.held.latest('search', query ? this.db.list(query) : Promise.resolve([]));
    } catch (error) {
      tellFailure(this.messages, 'The search failed.', error);
    }
  }

  selectShop({ id, data }: Doc<Shop>) {
    // A second tap on the same shop removes it, which also keeps an id from being listed twice.
    if (this.shopkeys.includes(id)) return this.removePartner(this.shopkeys.indexOf(id));
    this.shopkeys.push(id);
    this.shopnames.push(data.name ?? '');
  }

  removePartner(position: number) {
    this.shopkeys.splice(position, 1);
    this.shopnames.splice(position, 1);
  }

  async saveGiftcardSetting() {
    try {
      const outcome = await this.db.update(this.shop, {
        'giftcard.shopkeys': this.shopkeys,
        'giftcard.shopnames': this.shopnames,
        'giftcard.minPurchaseAmount': this.minPurchaseAmount || 0,
      });
      tellIfQueued(this.messages, outcome);
      // Closes only after the write has come through. On an error the dialog stays open with its
      // entries.
      await this.dismiss();
    } catch (error) {
      tellFailure(this.messages, 'The settings were not saved.', error);
    }
  }

  dismiss() {
    return this.dialogs.close(this);
  }

  /** The stored partners and minimum come into the form only while sharing is on. */
  private show({ sharing, shopkeys = [], shopnames = [], minPurchaseAmount }: GiftcardSettings) {
    this.giftcardSharing = !!sharing;
    if (!sharing) return;
    // Copied, because choosing and removing partners changes these arrays in place.
    this.shopkeys = [...shopkeys];
    // Built from the keys, so both arrays get the same length: three keys with two names give an
    // empty third name.
    this.shopnames = shopkeys.map((_, at) => shopnames[at] ?? '');
    this.minPurchaseAmount = String(minPurchaseAmount || '');
  }
}
