import { inject, Injectable } from '@angular/core';
import { Database, Held } from '#platform';
import { deepCopy, docIn, isEqual, type MenuItem } from '#records';
import { Messages, tellFailure } from '#ui';
import { discountOf, type DraftItem, type DraftSets, dropEditorMarks, hasPlate, prepareDraft, putBack } from './draft';
import type { EditorResult } from './editor-inputs';
import { EditorShop } from './editor-shop';
import { itemRecord } from './record';

/** The item in work, from its opening until the editor closes. It is the opener's own object, and is put back unless it is saved. */
@Injectable()
export class Editing {
  readonly shop = inject(EditorShop);
  readonly messages = inject(Messages).withDefaults({ toast: { duration: 2200 } });
  private readonly db = inject(Database);
  /** Waits and dialogs, which end with the editing. */
  readonly held = new Held();

  /** A new item has none. */
  menukey?: string;
  item!: DraftItem;
  /** The item as it is stored. */
  snapshot!: DraftItem;
  discount = discountOf();
  /** The discount's card is open. */
  discountrateToggle = false;

  /** The item or its images are being stored. */
  nowsaving = false;
  closed = false;
  /** Images or sold-out choices were stored, so the opener has to reload however the editor is closed. */
  menuChanged = false;

  /** Takes the editor off the screen. */
  leave!: (result?: EditorResult) => void;

  get itemPath() {
    return docIn(this.shop.menuPath, this.menukey!);
  }
  get sets(): DraftSets {
    return this.item.options ?? [];
  }
  get hasPlate() {
    return hasPlate(this.item);
  }

  /** Makes `menu`, as it stands, the item from which the editing starts. */
  startFrom(menu: DraftItem) {
    this.snapshot = deepCopy(menu);
    this.item = prepareDraft(menu, this.shop);
    this.discount = discountOf(this.item);
    this.discountrateToggle = !!this.discount.discountrate;
  }

  /** The opener's copy may be hours old. When the item cannot be read, it has to do. */
  async takeStoredItem() {
    try {
      const stored = await this.held.latest('item', this.db.current(this.itemPath));
      if (this.closed || this.editedFields().length) return;
      if (stored) return this.replaceItem(stored);
      this.messages.toast('This item is no longer on the menu.');
      this.menuChanged = true;
      this.close(false);
    } catch (error) {
      console.warn('The editor works with what its opener had.', error);
    }
  }

  /** What screens have hung on their copy stays on it. */
  private replaceItem(stored: MenuItem) {
    const handled = this.record();
    const hungOn = Object.fromEntries(Object.entries(this.snapshot).filter(([field]) => !(field in handled)));
    putBack(this.item, { ...hungOn, ...stored });
    this.startFrom(this.item);
  }

  /** The item as a save would store it now. */
  record(): MenuItem {
    return itemRecord(this.item, this.discount);
  }

  /** A stored item as a save right after opening it would store it. */
  reopened(stored: DraftItem): MenuItem {
    return itemRecord(prepareDraft(deepCopy(stored), this.shop), discountOf(stored));
  }

  /** The fields in which a save now would differ from that. */
  editedFields() {
    const [opened, record] = [this.reopened(this.snapshot), this.record()];
    return (Object.keys({ ...opened, ...record }) as (keyof MenuItem)[]).filter(field => !isEqual(opened[field], record[field]));
  }

  /** Nothing can be typed or tapped meanwhile. True once `work` is done. */
  async write(whatFailed: string, work: () => Promise<void>): Promise<boolean> {
    this.nowsaving = true;
    try {
      await work();
      return true;
    } catch (error) {
      tellFailure(this.messages, whatFailed, error);
      return false;
    } finally {
      this.nowsaving = false;
    }
  }

  goback() {
    if (!this.nowsaving) this.close(false);
  }

  close(saved: boolean) {
    if (this.closed) return;
    this.closed = true;
    if (saved) dropEditorMarks(this.item);
    else this.resetMenu();
    this.leave(saved ? { reload: true, menu: this.item } : this.menuChanged ? { reload: true } : undefined);
  }

  /** The screen has gone, whether it was closed or not. */
  end() {
    this.held.releaseAll();
    if (this.item && !this.closed) this.resetMenu();
  }

  resetMenu() {
    putBack(this.item, this.snapshot);
  }
}
