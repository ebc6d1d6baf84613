import { Component, computed, type DoCheck, input, signal } from '@angular/core';
import type { Docket } from '#pos/orders';
import { UiModule } from '#ui/controls';
import type { Board } from '../../board';
import type { CardSetting } from '../docket/card-rules';
import { DocketCardComponent } from '../docket/docket-card.component';
import { DocketLinesComponent } from '../docket/docket-lines.component';
import { type CardAction, runCardAction } from './card-actions';
import { CombinedDocketComponent } from './combined-docket.component';
import { FilterBarComponent } from './filter-bar.component';
import { ListEndDirective, PackedDirective } from './layout.directives';
import { listedDockets } from './selection';

const hasSameValues = <T extends object>(one: T | undefined, other: T | undefined) =>
  !!one && !!other && (Object.keys(one) as (keyof T)[]).every(key => one[key] === other[key]);

/** The dockets that are chosen, as cards or, for a table, as one docket or a bare list. */
@Component({
  selector: 'app-docket-list',
  imports: [
    UiModule,
    CombinedDocketComponent,
    DocketCardComponent,
    DocketLinesComponent,
    FilterBarComponent,
    ListEndDirective,
    PackedDirective,
  ],
  templateUrl: './docket-list.component.html',
  styleUrl: './docket-list.component.scss',
})
export class DocketListComponent implements DoCheck {
  readonly board = input.required<Board>();

  // The board's fields are plain. Copied into signals, they set off filtering and drawing only when one has changed.
  protected readonly setting = signal<CardSetting | undefined>(undefined, { equal: hasSameValues });
  private readonly choice = signal<object | undefined>(undefined, { equal: hasSameValues });
  protected readonly listed = computed(() => (this.choice() ? listedDockets(this.board()) : []));
  private readonly loadCount = signal(0);
  protected readonly drawn = computed(() => this.listed().slice(0, this.loadCount()));

  ngDoCheck() {
    const board = this.board();
    const { data, payArr, filterType, selectedtable, selectedstate, shopdata } = board;
    this.choice.set({ data, payArr, filterType, selectedtable, selectedstate });
    this.loadCount.set(board.loadCount);
    this.setting.set({
      POSTYPE: board.POSTYPE,
      market: board.market,
      options: board.addorder_option,
      printStatus: board.printStatus,
      hidePrintButton: !!shopdata?.hidePrintButton,
      tables: board.savedGridTables,
      split: board.isSplit,
      oneBill: payArr.length > 0,
      showOngoingorder: board.showOngoingorder,
      user: board.gv.user,
    });
  }

  protected get view() {
    return this.board().isTableSelected ? this.board().dockettype : 'docketsview';
  }

  protected get hasFilterBar() {
    const { POSTYPE, filterType, selectedtable, selectedstate } = this.board();
    return POSTYPE === 'table' && (!!filterType || (!selectedtable && ['0', '-1', '0,-1'].includes(selectedstate ?? '')));
  }

  protected run(order: Docket, action: CardAction) {
    runCardAction(this.board(), order, action);
  }
}
