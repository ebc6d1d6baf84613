import { Component, DestroyRef, inject, Input, signal } from '@angular/core';
import { Held } from '#platform';
import { getTextColorLight, type OrdertypeChoice, type StationCategory, type StationSetup, type StationTable } from '#records';
import { askOnce, Messages, rich, type Wording } from '#ui';
import { UiModule } from '#ui/controls';
import type { Kitchen } from '../kitchen';
import { allCategories, allTables } from './station';
import type { Stations } from './stations';

const replaced = <T>(list: T[], old: T, next: T) => list.map(entry => (entry === old ? next : entry));

/** "Kitchen View Setting": edits a copy of the order types, categories and tables that the display receives. */
@Component({
  selector: 'app-station-panel',
  imports: [UiModule],
  templateUrl: './station-panel.component.html',
  styleUrl: './station-panel.component.scss',
})
export class StationPanelComponent {
  @Input({ required: true }) stations!: Stations;
  @Input({ required: true }) kitchen!: Kitchen;
  @Input() developer = false;

  readonly categoryfold = signal(false);
  readonly tablefold = signal(false);
  readonly previewColor = signal('');
  readonly typeNames = { pickup: 'Takeaway', dinein: 'Dinein', delivery: 'Delivery' };
  readonly isDark = getTextColorLight;
  private readonly messages = inject(Messages);
  private readonly held = new Held(inject(DestroyRef));

  get setup() {
    return this.stations.editedSetup!;
  }

  get noGridset() {
    return !this.kitchen.shop.gridSet?.length;
  }

  get hasTables() {
    return this.kitchen.shop.POSTYPE === 'table' && this.setup.ordertype.some(({ type, selected }) => type === 'dinein' && selected);
  }

  toggleOrdertype(choice: OrdertypeChoice) {
    this.change({ ordertype: replaced(this.setup.ordertype, choice, { ...choice, selected: !choice.selected }) });
  }

  /** A tap on the name, unlike one on its box, brings dine-in back with all its tables. */
  clickOrdertype(choice: OrdertypeChoice) {
    if (choice.type === 'dinein' && !choice.selected) this.resetTableFunc();
    this.toggleOrdertype(choice);
  }

  toggleCategory(category: StationCategory) {
    this.change({ shopCate: replaced(this.setup.shopCate, category, { ...category, selected: !category.selected }) });
  }

  toggleTable(table: StationTable) {
    this.changeTable(table, { ...table, kdson: !table.kdson });
  }

  async resetCategories() {
    if (!(await this.asksReset('Reset Categories', rich`Please reset when you want to re-save <br/>after modifying categories`))) return;
    const shopCate = allCategories(this.kitchen.shop);
    if (shopCate.length) this.change({ shopCate });
    else this.messages.toast('Please set and save menu with category first');
  }

  async resetTableSet() {
    const message = rich`Please reset when you want to re-save <br/>after modifying table setting of restaurant`;
    if (await this.asksReset('Reset Table Set', message)) this.resetTableFunc();
  }

  resetTableFunc() {
    if (this.noGridset) this.messages.toast('Please set and save grid tables first at order management screen');
    else this.change({ tableSet: allTables(this.kitchen.shop) });
  }

  async selectTableAction(table: StationTable) {
    const { docketHeaderColor, ...uncoloured } = table;
    const set = { text: 'Set Table Color', disabled: ['', '#ffffff'].includes(this.previewColor()) };
    if (docketHeaderColor) this.previewColor.set(docketHeaderColor);
    const buttons = [set, ...(docketHeaderColor ? ['Remove Color'] : []), 'Cancel'];
    const answer = await askOnce(this.held, 'table', () => this.messages.sheet({ header: `${table.name}(${table.tblno})`, buttons }));
    if (answer) this.changeTable(table, answer === set.text ? { ...table, docketHeaderColor: this.previewColor() } : uncoloured);
  }

  private asksReset(header: string, message: Wording) {
    return askOnce(this.held, 'reset', () => this.messages.confirm({ header, message, ok: 'Reset' }));
  }

  private changeTable(table: StationTable, next: StationTable) {
    this.change({ tableSet: replaced(this.setup.tableSet, table, next) });
  }

  private change(lists: Partial<StationSetup>) {
    this.stations.editedSetup = { ...this.setup, ...lists };
  }
}
