import { isEqual, type TableCall, type TableCell, tableNumber, type TableTimer } from '#records';
import { findCell } from '#records/layout';
import { type Occupancy, vacant } from './occupancy';

/** What goes on at a table besides its orders. None of it is saved with the layout. */
export interface CellMarks extends TableTimer {
  tablecall?: Pick<TableCall, 'call' | 'checkout'>;
  /** Its buffet is on. */
  flexgroupcat?: boolean;
  /** The table that it is merged into, and that table's link. */
  mergeTableNo?: number | string;
  mergeTableKey?: string;
  /** The tables that are merged into it. */
  mergedTarget?: Pick<TableCell, 'tblno' | 'name'>[];
}

/** A cell as the board shows it. It is never changed in place: a changed cell is a new one. */
export interface FloorCell extends TableCell, Occupancy, CellMarks {
  /** What the table that it is merged into is called. */
  mergeTableName?: string | number;
}

export type MarkSource = 'calls' | 'buffets' | 'timers' | 'merges';
export type MarksByTable = Iterable<readonly [table: number | string, marks: CellMarks]>;

const keyOf = (table: number | string) => String(tableNumber(table) ?? table);

/** Puts the layout, the day's orders and the tables' marks together, in whatever order they arrive. */
export class LiveCells {
  occupancy = new Map<string, Occupancy>();
  private readonly marks = new Map<MarkSource, Map<string, CellMarks>>();
  private cells: FloorCell[] = [];

  /** Takes the place of all that this source has said before. */
  mark(source: MarkSource, marks: MarksByTable) {
    this.marks.set(source, new Map([...marks].map(([table, own]) => [keyOf(table), own])));
  }

  /** An unchanged cell keeps its object, and so does a list of unchanged cells. */
  on(layout: readonly TableCell[]): FloorCell[] {
    const known = new Map(this.cells.map(cell => [cell.tblno, cell]));
    const cells = layout.map(stored => {
      const [cell, before] = [this.cellOf(stored, layout), known.get(stored.tblno)];
      return before && isEqual(before, cell) ? before : cell;
    });
    if (cells.length !== this.cells.length || cells.some((cell, at) => cell !== this.cells[at])) this.cells = cells;
    return this.cells;
  }

  private cellOf(stored: TableCell, layout: readonly TableCell[]): FloorCell {
    const key = keyOf(stored.tblno);
    const cell: FloorCell = { ...stored, ...(this.occupancy.get(key) ?? vacant) };
    for (const byTable of this.marks.values()) Object.assign(cell, byTable.get(key));
    if (cell.mergeTableNo) cell.mergeTableName = findCell(layout, cell.mergeTableNo)?.name || cell.mergeTableNo;
    return cell;
  }
}
