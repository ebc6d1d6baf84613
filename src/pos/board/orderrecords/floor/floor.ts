import type { GridsterConfig } from 'angular-gridster2';
import { isEqual, type TableCell } from '#records';
import {
  findCell,
  gridLimits,
  type GridLimits,
  gridSize,
  layoutOf,
  SMALLEST_GRID,
  TABLE_SIZE,
  tidyLayout,
  withEdits,
} from '#records/layout';
import { BoardPart } from '../board-part';
import type { BoardDay } from '../feed/board-day';
import type { ListChoice } from '../list/list-choice';
import { type FloorCell, LiveCells, type MarksByTable, type MarkSource } from './rules/live-cells';
import { occupancyOf } from './rules/occupancy';

/** The floor plan: the shop's layout with the day's orders and what guests and staff have set at the tables. */
export class Floor extends BoardPart {
  readonly liveCells = new LiveCells();
  /** The layout as the shop's document has it, and as it was edited here while that is not saved. */
  savedGridTables: TableCell[] = [];
  editedGridTables: TableCell[] | null = null;
  editedLimits: GridLimits | null = null;
  /** The layout with all that goes on at its tables. */
  gridTables: FloorCell[] = [];
  gridEditmode = false;
  grid_options: GridsterConfig = {};

  constructor(
    private readonly list: ListChoice,
    private readonly day: BoardDay,
  ) {
    super();
  }

  get layout() {
    return this.editedGridTables ?? this.savedGridTables;
  }

  get gridLimits() {
    return this.editedLimits ?? gridLimits(this.shop.shopdata?.gridOptions);
  }

  /** The grid hears of new options only through a new object. */
  changedGridOptions() {
    this.grid_options = this.initGridOptions();
  }

  get selectedGridItem() {
    return findCell(this.gridTables, this.list.selectedtable);
  }

  getTablePax(table: number | string | null | undefined) {
    return findCell(this.gridTables, table)?.pax ?? null;
  }

  /** The layout follows the shop's document. Edits that are not saved yet are carried over to it. */
  initGridTable() {
    if (this.shop.shopdata) this.takeStored(layoutOf(this.shop.shopdata));
    this.fillTable();
  }

  takeStored(stored: TableCell[]) {
    const { savedGridTables, editedGridTables } = this;
    if (isEqual(stored, savedGridTables)) return;
    this.savedGridTables = stored;
    this.showLayout(editedGridTables && withEdits(stored, savedGridTables, editedGridTables));
  }

  /** Shows an edited layout, or without one the stored layout again. */
  showLayout(edited: TableCell[] | null) {
    this.editedGridTables = edited && tidyLayout(edited, this.gridLimits);
    this.draw();
    this.changedGridOptions();
  }

  fillTable() {
    this.liveCells.occupancy = occupancyOf(this.day.data, this.shop.POS_options?.showUnpaid);
    this.draw();
    if (this.list.isTableSelected) this.list.rebuildTableDocket(this.day.data);
  }

  /** Takes the place of all that `source` has put on the cells before. */
  markCells(source: MarkSource, marks: MarksByTable) {
    this.liveCells.mark(source, marks);
    this.draw();
  }

  private draw() {
    this.gridTables = this.liveCells.on(this.layout);
  }

  /** The grid may always be as large as the layout is, so that lowering a limit hides no table. */
  private initGridOptions(): GridsterConfig {
    const used = gridSize(this.layout);
    const maxCols = Math.max(used.cols, TABLE_SIZE * this.gridLimits.tableMaxCols);
    const maxRows = Math.max(used.rows, TABLE_SIZE * this.gridLimits.tableMaxRows);
    return {
      margin: 5,
      minItemCols: TABLE_SIZE,
      minItemRows: TABLE_SIZE,
      maxItemCols: maxCols,
      maxItemRows: maxRows,
      maxItemArea: maxCols * maxRows,
      minCols: SMALLEST_GRID.cols,
      minRows: SMALLEST_GRID.rows,
      maxCols,
      maxRows,
      mobileBreakpoint: 0,
      draggable: { enabled: true },
      resizable: { enabled: true },
      swap: false,
      pushItems: !!this.gv.user?.developer,
      disablePushOnResize: true,
      displayGrid: 'none',
      // The floor has nothing to scroll, and a cell that is held at its edge would run on to the limit.
      disableScrollHorizontal: true,
      disableScrollVertical: true,
    };
  }

  /** What was edited stays on the screen, unsaved. */
  leaveEditMode() {
    this.gridEditmode = false;
    if (isEqual(this.editedGridTables, this.savedGridTables)) this.showLayout(null);
  }
}
