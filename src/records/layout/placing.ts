import type { Shop } from '../shop';
import type { TableCell } from '../table';
import { TABLE_SIZE } from './cells';

type Area = Pick<TableCell, 'x' | 'y' | 'cols' | 'rows'>;
export type GridLimits = Required<NonNullable<Shop['gridOptions']>>;

export const SMALLEST_GRID = { cols: 4 * TABLE_SIZE, rows: 3 * TABLE_SIZE };
const MOST_TABLES_ACROSS = 100;

const limitOf = (value: unknown, usual: number) => (Number(value) >= 1 ? Math.min(Math.floor(Number(value)), MOST_TABLES_ACROSS) : usual);

/** How many tables the floor may be wide and high. */
export const gridLimits = (options?: { tableMaxCols?: unknown; tableMaxRows?: unknown } | null): GridLimits => ({
  tableMaxCols: limitOf(options?.tableMaxCols, 10),
  tableMaxRows: limitOf(options?.tableMaxRows, 15),
});

/** The grid units that the cells take up. */
export const gridSize = (cells: readonly Area[]) => ({
  cols: Math.max(SMALLEST_GRID.cols, ...cells.map(cell => cell.x + cell.cols)),
  rows: Math.max(SMALLEST_GRID.rows, ...cells.map(cell => cell.y + cell.rows)),
});

const overlap = (a: Area, b: Area) => a.x < b.x + b.cols && b.x < a.x + a.cols && a.y < b.y + b.rows && b.y < a.y + a.rows;

/** The first free place, row by row from the top left. The floor grows down to its limit, then sideways, and past its limits rather than lose a table. */
function freePlace(others: readonly Area[], { cols, rows }: Area, limits: GridLimits): Pick<Area, 'x' | 'y'> {
  const ascending = (edges: number[]) => [...new Set([0, ...edges])].sort((a, b) => a - b);
  const [lefts, tops] = [ascending(others.map(cell => cell.x + cell.cols)), ascending(others.map(cell => cell.y + cell.rows))];
  const within = (width: number, height: number) => {
    for (const y of tops.filter(top => top + rows <= height)) {
      const beside = others.filter(other => other.y < y + rows && y < other.y + other.rows);
      const x = lefts.find(left => left + cols <= width && !beside.some(other => overlap(other, { x: left, y, cols, rows })));
      if (x !== undefined) return { x, y };
    }
    return undefined;
  };
  const used = gridSize(others);
  const [width, height] = [limits.tableMaxCols * TABLE_SIZE, limits.tableMaxRows * TABLE_SIZE];
  return within(used.cols, height) ?? within(width, height) ?? within(used.cols, Infinity) ?? { x: 0, y: used.rows };
}

/** The same cells, none on top of another. Those that stand free stay where they are. */
export function placed(cells: readonly TableCell[], limits: GridLimits): TableCell[] {
  const standing: TableCell[] = [];
  for (const cell of cells) if (!standing.some(other => overlap(other, cell))) standing.push(cell);
  return cells.map(cell => {
    if (standing.includes(cell)) return cell;
    const moved = { ...cell, ...freePlace(standing, cell, limits) };
    standing.push(moved);
    return moved;
  });
}
