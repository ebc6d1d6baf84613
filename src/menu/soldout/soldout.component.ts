import { Component, inject, type OnInit } from '@angular/core';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { Database } from '#platform';
import { deepCopy, menuItemPath, type OptionSet, optionSetTitle } from '#records';
import { Dialogs, type Inputs, Messages, tellFailure } from '#ui';
import { UiModule } from '#ui/controls';
import { findChoice, matchingRows, type SearchedItem, type SoldoutFilter, type SoldoutRow } from './rows';

type SetsByItem = Map<string, OptionSet[]>;

/** Marks every choice that uses an ingredient as sold out, or as available again, across the whole menu. */
@Component({
  selector: 'app-soldout',
  imports: [UiModule, IonSearchbar],
  templateUrl: './soldout.component.html',
  styleUrl: './soldout.component.scss',
})
export class SoldoutComponent implements OnInit {
  private readonly db = inject(Database);
  private readonly dialogs = inject(Dialogs);
  private readonly messages = inject(Messages);

  declare readonly opensWith: Inputs<SoldoutComponent, 'key' | 'menus', 'selectedChoice' | 'unsaved'>;
  /** With the role "confirm": the option sets that were stored. */
  declare readonly closesWith: SetsByItem;

  menus: SearchedItem[] = [];
  /** The keyword. */
  selectedChoice = '';
  key!: string;
  /** The sets of an item that is being edited, to be stored in place of those in the database. */
  unsaved: SetsByItem = new Map();

  /** What the search bar starts with. Bound to the keyword itself, it would lose each blank as it is typed. */
  firstKeyword = '';
  filter: SoldoutFilter = 'contain';
  rows: SoldoutRow[] = [];
  count = 0;
  /** Every ticked choice is sold out already. */
  restock = false;
  saving = false;
  readonly titleOf = optionSetTitle;

  get allTicked() {
    return this.rows.every(row => row.ticked || row.reason);
  }

  get anyTickable() {
    return this.rows.some(row => !row.reason);
  }

  ngOnInit() {
    this.firstKeyword = this.selectedChoice;
    this.getlist();
  }

  getlist() {
    this.rows = matchingRows(this.menus, this.selectedChoice, this.filter);
    this.checkCount();
  }

  editKeyword(text: string) {
    this.selectedChoice = text.trim();
    this.getlist();
  }

  switchFilter() {
    this.filter = this.filter === 'contain' ? 'match' : 'contain';
    this.getlist();
  }

  checkCount() {
    const ticked = this.rows.filter(row => row.ticked);
    this.count = ticked.length;
    this.restock = ticked.length > 0 && ticked.every(row => row.choice.soldout);
  }

  checkToggleAll() {
    const tick = !this.allTicked;
    for (const row of this.rows) row.ticked = tick && !row.reason;
    this.checkCount();
  }

  async confirm() {
    if (this.saving) return;
    const ticked = this.rows.filter(row => row.ticked);
    const soldout = !this.restock;
    this.saving = true;
    try {
      const stored = await this.store(ticked, soldout);
      for (const { choice } of ticked) choice.soldout = soldout;
      await this.dialogs.close(this, stored, 'confirm');
    } catch (error) {
      tellFailure(this.messages, 'The choices were not changed.', error);
    } finally {
      this.saving = false;
    }
  }

  close() {
    if (!this.saving) void this.dialogs.close(this);
  }

  /** Reads each item again, so that what another device has changed since the list was made stays. */
  private async store(rows: SoldoutRow[], soldout: boolean): Promise<SetsByItem> {
    const path = (id: string) => menuItemPath(this.key, id);
    const changed: SetsByItem = new Map();
    const mark = async (id: string) => {
      const sets = deepCopy(this.unsaved.get(id)) ?? (await this.db.get(path(id)))?.options ?? [];
      const choices = rows.filter(row => row.item.id === id).flatMap(row => findChoice(sets, row) ?? []);
      for (const choice of choices) choice.soldout = soldout;
      if (choices.length) changed.set(id, sets);
    };
    await Promise.all([...new Set(rows.flatMap(row => row.item.id ?? []))].map(mark));
    await this.db.batch(writes => changed.forEach((options, id) => writes.update(path(id), { options })));
    return changed;
  }
}
