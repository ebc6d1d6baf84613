import { afterNextRender, Component, type ElementRef, inject, Injector, type OnInit, ViewChild } from '@angular/core';
import type { PosType, TableCell } from '#records';
import { isBrick, isPseudoCell } from '#records/layout';
import { Dialogs, type Inputs } from '#ui';
import { UiModule } from '#ui/controls';

const typeWords: Record<string, string> = { takeaway: 'Takeaway', pickup: 'Takeaway', delivery: 'Delivery' };

const inListOrder = (a: TableCell, b: TableCell) =>
  Number(isPseudoCell(a)) - Number(isPseudoCell(b)) || String(a.tblno).localeCompare(String(b.tblno), 'en', { numeric: true });

/** Picks a table or an order type. In a prepay shop it also takes the number of a guest's stand. */
@Component({
  selector: 'app-tablenumber',
  imports: [UiModule],
  templateUrl: './tablenumber.page.html',
  styleUrl: './tablenumber.page.scss',
})
export class TablenumberPage implements OnInit {
  declare readonly opensWith: Inputs<TablenumberPage, 'gridTables', 'realTables' | 'POSTYPE' | 'addorderOrdertype'>;
  declare readonly closesWith: { item?: TableCell; dineinno?: string; realTables?: number[] };

  gridTables: readonly TableCell[] = [];
  /** Handed back as it came. */
  realTables?: number[];
  POSTYPE?: PosType | false | null;
  /** The order types are offered after the tables. */
  addorderOrdertype?: boolean;

  tablelist: TableCell[] = [];
  /** A number is being typed. */
  editmode = false;
  @ViewChild('typed') private typed?: ElementRef<HTMLInputElement>;

  private readonly dialogs = inject(Dialogs);
  private readonly injector = inject(Injector);
  private isClosed = false;

  ngOnInit() {
    const isOffered = (cell: TableCell) => !isBrick(cell) && cell.tblno !== 'all' && (this.addorderOrdertype || !isPseudoCell(cell));
    this.tablelist = this.gridTables.filter(isOffered).sort(inListOrder);
  }

  typeOf(cell: TableCell): string | undefined {
    return typeWords[cell.ordertype ?? ''];
  }

  isLong({ name }: TableCell) {
    return String(name).length > 10;
  }

  startTyping() {
    this.editmode = true;
    afterNextRender(() => this.typed?.nativeElement.focus(), { injector: this.injector });
  }

  takeTyped(dineinno: string) {
    this.leave({ dineinno, realTables: this.realTables });
  }

  pick(item: TableCell) {
    this.leave({ item });
  }

  close() {
    this.leave({ realTables: this.realTables });
  }

  /** Closing takes the focus from the number field, which would answer a second time. */
  private leave(result: TablenumberPage['closesWith']) {
    if (this.isClosed) return;
    this.isClosed = true;
    void this.dialogs.close(this, result);
  }
}
