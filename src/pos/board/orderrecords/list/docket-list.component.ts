/*
 * Picks the dockets to draw from the choice made in `list`. At each change detection `ngDoCheck`
 * copies the plain fields of the board's parts into signals, which keep their old value when
 * nothing differs. `listed` then filters the day's dockets, and `drawn` cuts them to the number of
 * cards wanted so far.
 */
import { Component, computed, type DoCheck, inject, Input, signal } from '@angular/core';
import { GlobalVarService } from '#app';
import { Connection } from '#pos/orders';
import { UiModule } from '#ui/controls';
import type { CardSetting } from '../docket/card-rules';
import { DocketCardComponent } from '../docket/docket-card.component';
import { DocketLinesComponent } from '../docket/docket-lines.component';
import type { BoardDay } from '../feed/board-day';
import type { Floor } from '../floor/floor';
import type { CardActions } from './card-actions';
import { CombinedDocketComponent } from './combined-docket.component';
import { ListEndDirective, PackedDirective } from './layout.directives';
import type { ListChoice } from './list-choice';

/**
 * Compares one level deep, so an array that was replaced by an equal one counts as a change.
 */
const hasSameValues = <T extends object>(one: T | undefined, other: T | undefined) =>
  !!one && !!other && (Object.keys(one) as (keyof T)[]).every(key => one[key] === other[key]);

/** The dockets that are chosen, as cards or, for a table, as one docket or a bare list. */
@Component({
  selector: 'app-docket-list',
  imports: [UiModule, CombinedDocketComponent, DocketCardComponent, DocketLinesComponent, ListEndDirective, PackedDirective],
  templateUrl: './docket-list.component.html',
  styleUrl: './docket-list.component.scss',
})
export class DocketListComponent implements DoCheck {
  @Input({ required: true }) list!: ListChoice;
  @Input({ required: true }) day!: BoardDay;
  @Input({ required: true }) floor!: Floor;
  @Input({ required: true }) actions!: CardActions;

  private readonly gv = inject(GlobalVarService);
  protected readonly connection = inject(Connection);

  // The parts' fields are plain. Copied into signals, they set off filtering and drawing only when one has changed.
  protected readonly setting = signal<CardSetting | undefined>(undefined, { equal: hasSameValues });
  private readonly choice = signal<object | undefined>(undefined, { equal: hasSameValues });
  /**
   * `choice` is read only to be notified: `listedDockets` works on plain fields that signals
   * cannot follow. Whatever field it comes to depend on must also be put into `choice` in
   * `ngDoCheck`.
   */
  protected readonly listed = computed(() => (this.choice() ? this.list.listedDockets(this.day.data) : []));
  private readonly loadCount = signal(0);
  /**
   * Cut after the filtering, so a higher count does not filter again: of 30 listed dockets, 12,
   * then 24, then 30 are drawn.
   */
  protected readonly drawn = computed(() => this.listed().slice(0, this.loadCount()));

  ngDoCheck() {
    const { list, day } = this;
    const { shop } = list;
    const { payArr, filterType, selectedtable, selectedstate } = list;
    this.choice.set({ data: day.data, payArr, filterType, selectedtable, selectedstate });
    this.loadCount.set(list.loadCount);
    this.setting.set({
      POSTYPE: shop.POSTYPE,
      market: shop.market,
      options: shop.addorder_option,
      printStatus: shop.printStatus,
      hidePrintButton: !!shop.shopdata?.hidePrintButton,
      tables: this.floor.savedGridTables,
      split: list.split.isSplit,
      oneBill: payArr.length > 0,
      showOngoingorder: day.showOngoingorder,
      user: this.gv.user,
    });
  }

  /**
   * An order-type cell is not a real table, so its dockets are shown as cards whatever view was
   * saved.
   */
  protected get view() {
    return this.list.isTableSelected ? this.list.dockettype : 'docketsview';
  }
}
