/*
 * Edits a shop's list of plates and carries the changes over to the menu items that use them. The
 * list comes from the opener or is loaded from the shop, and adding, editing, moving and removing
 * change it in memory only. Saving merges it with the stored list, then writes the list and the
 * linked items in one batch. Plates are matched by key, while an item also holds a position and a
 * copy of its plate, so both must be renewed whenever the list changes.
 */
import { Component, inject, type OnInit } from '@angular/core';
import { IonReorder } from '@ionic/angular/ion-reorder';
import { IonReorderGroup } from '@ionic/angular/ion-reorder-group';
import { AuthDataService } from '#app';
import { Database } from '#platform';
import { asOpened, countText, menuItemPath, menuPath, mergedList, type PlateItem, randomKey, shopPath } from '#records';
import { Dialogs, type Inputs, Messages, tellFailure } from '#ui';
import { UiModule } from '#ui/controls';
import { type Dragged, followDrag } from '#ui/editing';

const DEFAULT_COLOR = '#dfdfdf';

/** The shop's plates: price groups that are told apart by their colour. */
@Component({
  selector: 'app-plateitem',
  imports: [UiModule, IonReorder, IonReorderGroup],
  templateUrl: './plateitem.page.html',
  styleUrl: './plateitem.page.scss',
})
export class PlateitemPage implements OnInit {
  private readonly db = inject(Database);
  private readonly authdata = inject(AuthDataService);
  private readonly dialogs = inject(Dialogs);
  private readonly messages = inject(Messages).withDefaults({ toast: { duration: 2500 } });

  declare readonly opensWith: Inputs<PlateitemPage, 'key', 'plateitemList' | 'plateitem'>;

  /** The shop's key. Opened by its address, the page takes the signed-in user's shop. */
  key = '';
  /** The opener's own list, changed in place. Without one, the stored list is read. */
  plateitemList?: PlateItem[] | null;
  /** The shop's switch; plates can be set up whether it is on or not. */
  plateitem?: boolean;

  saving = false;
  checkingRemoval = false;
  loadFailed = false;
  /**
   * The list as the page first got it, which a save needs to merge the edits with the stored list.
   */
  private opened = asOpened<PlateItem>([]);

  ngOnInit() {
    if (this.plateitemList) this.opened = asOpened(this.plateitemList);
    else void this.load();
  }

  async load() {
    this.loadFailed = false;
    // A key from the opener wins. Without one, and without a user's shop, there is nothing to edit
    // and the page closes.
    this.key ||= (await this.authdata.knownUser())?.shopkey ?? '';
    if (!this.key) return this.close();
    try {
      this.plateitemList = (await this.db.get(shopPath(this.key)))?.plateitemList ?? [];
      this.opened = asOpened(this.plateitemList);
    } catch (error) {
      console.warn('The plates did not load.', error);
      // The list stays undefined here, so `save` returns at once and cannot replace the stored
      // plates with an empty list.
      this.loadFailed = true;
    }
  }

  /**
   * Changes the given plate in place, or adds a new one when none is given.
   */
  async addplate(plate?: PlateItem) {
    const typed = await this.messages.form({
      header: `${plate ? 'Edit' : 'Add new'} plate`,
      fields: {
        name: { placeholder: 'Plate name', value: plate?.name },
        price: { type: 'number', placeholder: 'Price (number only)', value: plate?.price, attributes: { inputmode: 'decimal' } },
        color: { placeholder: 'Color (optional)', value: plate?.color },
      },
      buttons: ['Cancel', 'Confirm'],
      check: ({ name }) => !!name.trim() || 'Please enter plate name',
    });
    if (!typed) return;
    const { name, price, color } = typed.values;
    const edited = plate ?? { key: randomKey(), name, price: 0, color: DEFAULT_COLOR };
    edited.name = name.trim();
    // An empty price keeps the old one, or 0 for a new plate. Text that is no number and negative
    // amounts become 0: "-2" gives 0.
    if (price) edited.price = Math.max(Number(price) || 0, 0);
    if (color.trim()) edited.color = color.trim();
    if (!plate) this.plateitemList?.push(edited);
  }

  async removeplate(plate: PlateItem) {
    this.checkingRemoval = true;
    try {
      // Compares keys, not positions, because plates may have been moved here without being saved.
      const count = (await this.linkedItems()).filter(({ data }) => data.selectedPlate?.key === plate.key).length;
      if (count) return void this.refuseRemoval(count);
      // Looked up only after the wait, as the list may have changed meanwhile. Without the check
      // for -1, `splice` would take out the last plate.
      const at = this.plateitemList?.indexOf(plate) ?? -1;
      if (at >= 0) this.plateitemList?.splice(at, 1);
    } catch (error) {
      tellFailure(this.messages, 'The plate was not removed, because the menu could not be checked.', error);
    } finally {
      this.checkingRemoval = false;
    }
  }

  doReorder(event: Dragged) {
    followDrag(this.plateitemList ?? [], event);
  }

  /** The colour picker knows only six-digit codes; a plate may also have a colour's name. */
  pickerColor({ color }: PlateItem) {
    // Only the picker gets the default: a plate coloured "red" keeps its colour.
    return /^#[\da-f]{6}$/i.test(color) ? color : DEFAULT_COLOR;
  }

  async save() {
    if (this.saving || !this.plateitemList) return;
    // Set before the first wait, so a second tap finds it and returns.
    this.saving = true;
    try {
      const unmatched = await this.store(this.plateitemList);
      if (unmatched) this.messages.toast(`${unmatched}menu items was not matched plate`);
      // Reached only when the batch was written. After a failure the page stays open with the
      // edits in it.
      await this.close();
    } catch (error) {
      tellFailure(this.messages, 'The plates were not saved, but your changes are still here.', error);
    } finally {
      this.saving = false;
    }
  }

  async close() {
    await this.dialogs.leave(this, '/home');
  }

  /** Items point at their plate's position, so they change in the same batch as the list. Answers how many have lost their plate. */
  private async store(edited: PlateItem[]): Promise<number> {
    // Read again, because the stored list may have changed since the page was opened.
    const stored = (await this.db.get(shopPath(this.key)))?.plateitemList ?? [];
    const plateitemList = mergedList(edited, this.opened, stored, (one, other) => one.key === other.key);
    // An item without a plate object is skipped, or it would be counted as having lost its plate.
    const items = (await this.linkedItems()).filter(({ data }) => data.selectedPlate);
    // Positions are taken from the merged list, since that is the one stored.
    const linked = items.map(({ id, data }) => ({ id, at: plateitemList.findIndex(({ key }) => key === data.selectedPlate?.key) }));
    // Items whose key is not in the list get -1 and are left untouched, with their old copy of the
    // plate.
    const matched = linked.filter(({ at }) => at >= 0);
    await this.db.batch(writes => {
      writes.update(shopPath(this.key), { plateitemList });
      // Every matched item is rewritten, moved or not, so that a new name or price reaches its
      // copy as well.
      for (const { id, at } of matched)
        writes.update(menuItemPath(this.key, id), {
          selectedPlate: plateitemList[at],
          selectedPlateIdx: at,
          requirePrice: false,
          options: [],
        });
    });
    return linked.length - matched.length;
  }

  /**
   * Positions start at 0, so the bound is -1; a bound of 0 would leave out the items of the first
   * plate.
   */
  private linkedItems() {
    return this.db.list({ collection: menuPath(this.key), where: [['selectedPlateIdx', '>', -1]] }, { serverOnly: true });
  }

  private refuseRemoval(count: number) {
    return this.messages.alert({
      header: 'Plate menu exists',
      subHeader: countText(count, 'item'),
      message:
        'You have a menu which is set with this plate. \nBefore you remove this plate, please remove the menus first or set as another plates.',
      buttons: ['Okay'],
    });
  }
}
