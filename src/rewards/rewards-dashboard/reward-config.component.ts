/*
 * Loads the shop's group into an editable form and saves it by updating the group or creating one.
 * Both paths end in loadShopGroup, which refreshes the stored copy and the form together; that
 * stored copy then serves change as the baseline for finding edited fields. A failed write leaves
 * editing on, so what was typed is still there for another try.
 */
import { Component, inject, type OnInit } from '@angular/core';
import { AuthDataService, GlobalVarService } from '#app';
import { Database } from '#platform';
import { type ShopGroup, shopGroupPath, shopPath } from '#records';
import { Messages, tellFailure, tellIfQueued } from '#ui';
import { UiModule } from '#ui/controls';
import { faultOf, formOf, groupOf } from './group-form';

/** The shop's group: what a payment earns. */
@Component({
  selector: 'app-reward-config',
  imports: [UiModule],
  templateUrl: './reward-config.component.html',
  styleUrl: './tab.scss',
})
export class RewardConfigComponent implements OnInit {
  shopKey = '';
  shopGroup?: { id: string; data: ShopGroup };
  formData = formOf();
  state: 'loading' | 'loaded' | 'failed' = 'loading';
  isEditing = false;
  isSaving = false;

  private readonly authdata = inject(AuthDataService);
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly messages = inject(Messages);

  get isStaff() {
    return this.gv.user?.shopowner === 'staff';
  }

  ngOnInit() {
    void this.loadShopGroup();
  }

  /** A group that was just made is named by the caller: the device hears of the shop's change a moment later. */
  async loadShopGroup(knownId?: string) {
    try {
      this.shopKey = (await this.authdata.knownUser())?.shopkey ?? '';
      // Without a shop or a group the id is falsy; data then stays undefined and formOf gives its
      // defaults.
      const id = knownId ?? (this.shopKey && (await this.db.get(shopPath(this.shopKey)))?.shopGroupId);
      const data = id ? await this.db.get(shopGroupPath(id)) : undefined;
      this.shopGroup = id && data ? { id, data } : undefined;
      this.formData = formOf(data);
      this.state = 'loaded';
    } catch (error) {
      console.warn('Error loading shop group:', error);
      this.state = 'failed';
    }
  }

  enableCreateMode() {
    this.formData = formOf();
    this.isEditing = true;
  }

  enableEditMode() {
    this.isEditing = true;
  }

  validateData() {
    const message = faultOf(this.formData);
    if (message) void this.messages.alert({ header: 'Please enter a valid info', message });
    return !message;
  }

  async saveShopGroup() {
    if (this.isSaving || !this.validateData()) return;
    this.isSaving = true;
    try {
      if (this.shopGroup) await this.change(this.shopGroup);
      await this.loadShopGroup(this.shopGroup?.id ?? (await this.create()));
      this.isEditing = false;
    } catch (error) {
      tellFailure(this.messages, 'The shop group was not saved.', error);
    } finally {
      this.isSaving = false;
    }
  }

  /** Only what was changed here, since other shops of the group edit it too. */
  private async change({ id, data }: { id: string; data: ShopGroup }) {
    // Compared after groupOf has trimmed and converted, so spaces added around a name do not count
    // as a change. A field absent from the stored group shows a default such as 10, differs from
    // undefined, and is therefore written on the next save.
    const changed = Object.entries(groupOf(this.formData)).filter(([field, value]) => data[field as keyof ShopGroup] !== value);
    if (changed.length) tellIfQueued(this.messages, await this.db.update(shopGroupPath(id), Object.fromEntries(changed)));
  }

  private async create() {
    // Made outside the transaction so that the id stays the same if the callback runs again, and
    // can be compared with the result below.
    const id = this.db.newId();
    const storedId = await this.db.transaction(async transaction => {
      const shop = await transaction.get(shopPath(this.shopKey));
      // Reading the shop inside the transaction catches a group that was created elsewhere
      // meanwhile; its id is returned and nothing is written, so the shop keeps that group.
      if (shop?.shopGroupId) return shop.shopGroupId;
      transaction.set(shopGroupPath(id), { ...groupOf(this.formData), shopKeys: [this.shopKey] });
      transaction.update(shopPath(this.shopKey), { shopGroupId: id });
      return id;
    });
    if (storedId !== id) this.messages.toast('This shop already has a group. Its settings are shown.', { duration: 5000 });
    return storedId;
  }
}
