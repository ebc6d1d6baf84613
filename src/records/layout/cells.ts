import { hasSameKey } from '../edited-list';
import { isBrick, isSameTable, type PseudoTable, type TableCell, tableNumber } from '../table';

/** A table's width and height in grid units. */
export const TABLE_SIZE = 5;
const SMALLEST_BRICK = 2;

/** The cells that end every layout, in their order. */
export const pseudoNames: Record<PseudoTable, string> = { dinein: 'Dinein', pickup: 'Takeaway', delivery: 'Delivery', all: 'All' };

export const isPseudoCell = ({ tblno }: Pick<TableCell, 'tblno'>) => Object.hasOwn(pseudoNames, tblno);

/** Guests can sit here. */
export const isTable = (cell: Pick<TableCell, 'tblno' | 'type'>) => !isBrick(cell) && !!tableNumber(cell.tblno);

/** The cell of a table, a brick or an order type. */
export const findCell = <Cell extends Pick<TableCell, 'tblno'>>(cells: readonly Cell[], key: number | string | null | undefined) =>
  cells.find(cell => isSameTable(cell.tblno, key));

/** The cell that takes the orders for this one: those of a merged table go to the table that it is merged into. */
export const orderingCell = <Cell extends TableCell>(cells: readonly Cell[], cell: Cell & { mergeTableNo?: number | string }) =>
  findCell(cells, cell.mergeTableNo) ?? cell;

/** Those that were added by hand have a key: two devices may give two new tables the same number. */
export const isSameCell = (one: TableCell, other: TableCell) =>
  one.key && other.key ? hasSameKey(one, other) : isSameTable(one.tblno, other.tblno);

/** The lowest number that neither a table nor a brick has. */
export function nextFreeNumber(cells: readonly TableCell[]): number {
  const taken = new Set(cells.map(cell => tableNumber(cell.tblno)));
  let number = 1;
  while (taken.has(number)) number++;
  return number;
}

/** It stands in the corner until `placed` finds it room. */
export function newTable(tblno: TableCell['tblno'], name: TableCell['name'] = String(tblno)): TableCell {
  return { tblno, name, type: 'rect', x: 0, y: 0, cols: TABLE_SIZE, rows: TABLE_SIZE, minItemCols: TABLE_SIZE, minItemRows: TABLE_SIZE };
}

export const newBrick = (tblno: number): TableCell => ({
  ...newTable(tblno, ''),
  type: 'brick',
  minItemCols: SMALLEST_BRICK,
  minItemRows: SMALLEST_BRICK,
});

const unitsOf = (value: unknown, otherwise: number) => (Number(value) >= 1 ? Math.floor(Number(value)) : otherwise);

/** A cell as a save stores it: without what a screen has noted on it, and with whatever it lacked. */
export function storedCell(cell: TableCell): TableCell {
  const { tblno, name, ordertype, autoshortno, bgColor, brickType, bookable, bookablePeople, minimumPeople } = cell;
  const smallest = isBrick(cell) ? SMALLEST_BRICK : TABLE_SIZE;
  const ofItsKind = isBrick(cell)
    ? { ...(bgColor && { bgColor }), ...(brickType && { brickType }) }
    : Object.fromEntries(Object.entries({ bookable, bookablePeople, minimumPeople }).filter(([, value]) => value != null));
  return {
    tblno,
    name: name || (isBrick(cell) ? '' : String(tblno)),
    type: cell.type ?? 'rect',
    x: unitsOf(cell.x, 0),
    y: unitsOf(cell.y, 0),
    cols: unitsOf(cell.cols, TABLE_SIZE),
    rows: unitsOf(cell.rows, TABLE_SIZE),
    minItemCols: unitsOf(cell.minItemCols, smallest),
    minItemRows: unitsOf(cell.minItemRows, smallest),
    disableCheckout: !!cell.disableCheckout,
    clientTabletLock: cell.clientTabletLock || false,
    apppayRequired: !!cell.apppayRequired,
    ...(cell.key && { key: cell.key }),
    ...(ordertype && { ordertype }),
    ...(autoshortno && { autoshortno }),
    ...ofItsKind,
  };
}
