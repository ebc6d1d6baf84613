/*
 * Decides what a tapped cell does and records the outcome in the shared list choice, where the
 * other board parts find it. In target mode the tap goes to the target choice; otherwise it
 * deselects, filters by order type or selects a table. Selecting a table builds its docket from
 * the day's orders and answers a waiting call.
 */
import { clearTableCall } from '#pos/orders';
import { isSameTable, type PseudoTable, tableNickname, tableNumber } from '#records';
import { findCell, isBrick, isPseudoCell } from '#records/layout';
import { tellFailure } from '#ui';
import { BoardPart } from '../board-part';
import type { BoardDay } from '../feed/board-day';
import type { ListChoice } from '../list/list-choice';
import type { TargetChoice } from '../tables/target-choice';
import type { Floor } from './floor';
import type { FloorCell } from './rules/live-cells';

const filterNames: Record<PseudoTable, string> = { dinein: 'Dine-in', pickup: 'Takeaway', delivery: 'Delivery', all: '' };

/** What a tap on the floor selects. */
export class TableSelection extends BoardPart {
  constructor(
    readonly list: ListChoice,
    private readonly day: BoardDay,
    readonly floor: Floor,
    readonly target: TargetChoice,
  ) {
    super();
  }

  /**
   * Returns whether the filter was applied; in edit mode nothing changes and the result is false.
   */
  filterChanged(type: PseudoTable, cell: PseudoTable) {
    if (this.floor.gridEditmode) return false;
    this.list.selectedtable = cell;
    this.list.saveSelState = this.list.selectedstate;
    // Empties the docket, so that the last table's bill does not stay beside an order type.
    this.list.tbldata = [];
    this.list.filterType = type;
    return true;
  }

  selectTablecell(cell: FloorCell) {
    if (this.floor.gridEditmode || isBrick(cell)) return;
    this.list.resetList();
    if (this.target.selectmode) return this.target.choose(cell);

    // Tapping the selected cell again clears it. The test stands before the pseudo cell test, so
    // it works for order types as well as tables.
    if (isSameTable(cell.tblno, this.list.selectedtable)) this.list.deselect();
    else if (isPseudoCell(cell)) this.selectOrderType(cell.tblno as PseudoTable);
    else {
      this.settabledata(cell.tblno);
      // A guest's call or wish to check out is cleared by selecting the table. It runs on its own,
      // and answerCall catches its own errors.
      if (cell.tablecall?.call || cell.tablecall?.checkout) void this.answerCall(cell);
    }
  }

  private selectOrderType(type: PseudoTable) {
    // The result can be ignored, because selectTablecell has already returned in edit mode.
    this.filterChanged(type, type);
    this.list.selectedtableName = filterNames[type];
    // Nothing here counts settled orders for a type, so the flag of an earlier table must not
    // linger.
    this.list.tableDocketsAllPaidAndDone = false;
    this.setnonetabledata(type);
  }

  /** Order entry asks for a short number by `gv.selectedtable`. */
  private setnonetabledata(key: number | string) {
    const cell = findCell(this.floor.gridTables, key);
    this.gv.selectedtable = cell?.autoshortno ? cell : null;
  }

  /** Selects a table, or keeps it selected, and builds its docket. */
  settabledata(key: number | string | null) {
    // Unlike a tap, a call for the table already selected does not deselect it but builds its
    // docket again. Null and 0 are turned away.
    const table = tableNumber(key);
    if (this.floor.gridEditmode || !table) return;
    this.list.filterType = null;
    this.list.selectedtable = table;
    this.list.selectedtableName = tableNickname(this.floor.selectedGridItem?.name);
    this.setnonetabledata(table);
    this.list.rebuildTableDocket(this.day.data);
  }

  private async answerCall({ tblno }: FloorCell) {
    try {
      await clearTableCall(this.db, this.shop.shopkey, tblno);
      this.messages.toast('Checked table calling', { duration: 2500 });
    } catch (error) {
      tellFailure(this.messages, "The table's call was not cleared.", error);
    }
  }

  /**
   * Acts like a tap on that table's cell, so it deselects a table that is already selected. A
   * number without a cell does nothing.
   */
  selectTargetTable(table: number | string) {
    const cell = findCell(this.floor.gridTables, table);
    if (cell) this.selectTablecell(cell);
  }
}
