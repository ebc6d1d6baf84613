/*
 * Keeps a working copy of a category's items, lets it be dragged or sorted, and stores each item's
 * position. The copy is filled on init only for an administrator or someone allowed to edit this
 * shop's categories, and an empty copy closes the dialog once the view has entered. Dragging and
 * sorting both replace the copy, and saving numbers it, writes it as one batch and hands it back
 * on closing.
 */
import { Component, inject, type OnInit } from '@angular/core';
import { IonReorder } from '@ionic/angular/ion-reorder';
import { IonReorderGroup } from '@ionic/angular/ion-reorder-group';
import { caretDown, caretUp, informationCircle } from 'ionicons/icons';
import { GlobalVarService } from '#app';
import { Database } from '#platform';
import { isOwnerOrManager, type MenuItem, menuItemPath, priceFor } from '#records';
import { Dialogs, type Inputs, Messages, orderBy, tellFailure, tellIfQueued, useIcons } from '#ui';
import { UiModule } from '#ui/controls';

useIcons({ caretDown, caretUp, informationCircle });

type Item = MenuItem & { id: string };

/** Arranges the items of one category, by dragging or by sorting. */
@Component({
  selector: 'app-reorderitem',
  imports: [IonReorder, IonReorderGroup, UiModule],
  templateUrl: './reorderitem.component.html',
  styleUrl: './reorderitem.component.scss',
})
export class ReorderitemComponent implements OnInit {
  readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly dialogs = inject(Dialogs);
  private readonly messages = inject(Messages);

  declare readonly opensWith: Inputs<ReorderitemComponent, 'key' | 'menus'>;
  declare readonly closesWith: Item[];

  key = '';
  menus: readonly Item[] = [];

  tempmenus: Item[] = [];
  touched = false;
  saving = false;
  autoOrdering: { type: '' | 'name' | 'price'; rule: '' | 'asc' | 'desc' } = { type: '', rule: '' };

  protected readonly priceFor = priceFor;
  protected readonly columns = [
    { type: 'name', label: 'Name' },
    { type: 'price', label: 'Price' },
  ] as const;

  /** As the current shop's settings have it. An administrator may be in another shop. */
  get phonesIgnoreIt() {
    // With no current shop, or another one than the items belong to, the answer is false, since
    // these settings say nothing about that shop.
    const shop = this.gv.shoptemp;
    return shop?.id === this.key && !shop.data.shop_options?.menusorting_aspos;
  }

  ngOnInit() {
    const { user } = this.gv;
    const editsCategories = user?.shopkey === this.key && (isOwnerOrManager(user.shopowner) || user.shopPermission?.categorySetup);
    if (user?.admin || editsCategories) this.tempmenus = [...this.menus];
  }

  ionViewDidEnter() {
    if (!this.tempmenus.length) void this.close();
  }

  doReorder({ detail }: { detail: { complete(list: Item[]): Item[] } }) {
    this.tempmenus = detail.complete(this.tempmenus);
    this.touched = true;
  }

  autoReorder(type: 'name' | 'price') {
    // One direction serves both columns, so changing column flips it too: name first gives
    // ascending, then price gives descending.
    const rule = this.autoOrdering.rule === 'asc' ? 'desc' : 'asc';
    this.autoOrdering = { type, rule };
    this.tempmenus = orderBy(this.tempmenus, type === 'name' ? 'name' : 'price_pickup', rule);
    this.touched = true;
  }

  async save_close() {
    // Positions count from zero in the order shown, so mocha before latte gives them 0 and 1.
    const arranged = this.tempmenus.map((item, menuorder) => ({ ...item, menuorder }));
    this.saving = true;
    try {
      // Only the position goes into each write, so a stale copy of the other fields is not sent
      // along.
      const outcome = await this.db.batch(writes =>
        arranged.forEach(({ id, menuorder }) => writes.update(menuItemPath(this.key, id), { menuorder })),
      );
      tellIfQueued(this.messages, outcome);
      await this.dialogs.close(this, arranged);
    } catch (error) {
      // The dialog stays open with its arrangement intact, so saving can be tried again.
      tellFailure(this.messages, 'The new order was not saved.', error);
    }
    this.saving = false;
  }

  close() {
    return this.dialogs.close(this);
  }
}
