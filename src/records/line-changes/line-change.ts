import type { OrderLine } from '../cart';
import { isCookedAgain, type KitchenWays, kitchenWaysOf, needsCooking, type OrderFields, reopening, withoutDishFields } from '../confirm';
import { deepCopy, isEqual } from '../copy';
import { storedLine } from '../lines';
import { isVoided, LineState, type Order, OrderState } from '../order';
import { type KnownLine, lineMaps, withLineIds } from './ids';
import { withNewUnitsApart } from './new-units';

/** The lines that an order is to have, from copies of those it has now. New lines have no `lineId`; a second line with the same one was separated from the first. */
export type LineEdit = (lines: KnownLine[], order: Order) => OrderLine[];

/** A change to a stored order's lines. Its functions may run several times, each time on the order as it is then. */
export interface LineChange {
  lines: LineEdit;
  /** The state that a line is to have; nothing leaves it as it is. A cancelled line is always cancelled. */
  stateOf?(line: KnownLine): LineState | undefined;
  /** Other fields of the order that follow from the change, by path. */
  fields?(after: Order, before: Order): OrderFields;
  /** The order may have been paid. */
  allowPaid?: boolean;
}

export interface PlannedChange {
  before: Order;
  /** With the new lines and their states, and the state that the order has by them. Other `fields` are not worked in. */
  after: Order;
  /** The new lines, when they follow the old ones and these are untouched, also in their states. */
  appended?: OrderLine[];
  /** A position no longer means the line that it meant. */
  shifts: boolean;
  /** Lines and line states that differ, by path; undefined removes an entry. */
  linePaths: Record<string, unknown>;
  fields: OrderFields;
}

const refusalTexts = {
  missing: 'This order does not exist any more. Nothing was changed.',
  cancelled: 'This order has been cancelled. Nothing was changed.',
  paid: 'This order has been paid. Nothing was changed.',
  changed: 'These items were changed on another device. Please check the order and try again.',
};

/** Its message is written for the person at the screen. */
export class LineChangeRefused extends Error {
  constructor(readonly reason: keyof typeof refusalTexts) {
    super(refusalTexts[reason]);
  }
}

/** What a change makes of an order, and what has to be written for it. New lines are named after `changeId`. Throws `LineChangeRefused`. */
export function planLineChange(
  stored: Order | undefined,
  change: LineChange,
  changeId: string,
  kitchen: KitchenWays = kitchenWaysOf({}),
): PlannedChange {
  const before = openOrder(stored, change);
  const oldLines = before.detail.item as KnownLine[];
  const taken = new Set<string>();
  let named = 0;
  const edited = withNewUnitsApart(change.lines(deepCopy(oldLines), before), before, kitchen);
  const placed = edited.map(edited => {
    const from = oldLines.findIndex(({ lineId }) => lineId === edited.lineId);
    const isNew = from < 0 || taken.has(oldLines[from].lineId);
    const isAgain = from >= 0 && isCookedAgain(before, from, edited, kitchen);
    // Not after its position, which is another when the change is planned again: a waiting docket finds the line by this name.
    const lineId = isNew ? `${changeId}-${named++}` : oldLines[from].lineId;
    const line = { ...storedLine(edited), lineId, ...(isAgain && { modified: true }) };
    taken.add(lineId);
    return { line, from, isNew, isAgain, state: wantedState(line, change) };
  });
  const hasWork = placed.some(({ from, isAgain, state }) => (from < 0 || isAgain) && needsCooking(state ?? LineState.waiting));
  const reopened = hasWork ? reopening(before, kitchen) : undefined;

  const lines = placed.map(({ line }) => line);
  const after = deepCopy({ ...before, detail: { ...before.detail, item: lines } });
  const keepsOldLines = oldLines.every((line, position) => isEqual(storedLine(line), lines[position]));
  const linePaths: Record<string, unknown> = keepsOldLines && lines.length === oldLines.length ? {} : { 'detail.item': lines };

  for (const { path, of, key, isShared, ofCooking } of lineMaps) {
    const map: Partial<Record<string, unknown>> = of(after);
    const old = { ...map };
    const known = path === 'itemstate' && reopened ? (reopened.itemstate as typeof old) : old;
    for (let position = 0; position < Math.max(lines.length, oldLines.length); position++) {
      const now = placed.at(position);
      const isKept = now && now.from >= 0 && (isShared || !now.isNew) && !(ofCooking && now.isAgain);
      const moved = isKept ? known[key(now.from)] : undefined;
      const value = (now && path === 'itemstate' ? now.state : undefined) ?? moved;
      if (value === old[key(position)]) continue;
      linePaths[`${path}.${key(position)}`] = value;
      if (value === undefined) delete map[key(position)];
      else map[key(position)] = value;
    }
  }
  const moves = reopened?.fields ?? withoutDishFields(before, after, kitchen);
  after.detail.state = (moves?.['detail.state'] as OrderState | undefined) ?? after.detail.state;
  const appended = keepsOldLines && lines.length > oldLines.length && !reopened ? lines.slice(oldLines.length) : undefined;
  const shifts = oldLines.some(({ lineId }, position) => lines.at(position)?.lineId !== lineId);
  return { before, after, appended, shifts, linePaths, fields: { ...moves, ...change.fields?.(after, before) } };
}

const wantedState = (line: KnownLine, change: LineChange) => (line.canceled ? LineState.cancelled : change.stateOf?.(line));

function openOrder(order: Order | undefined, { allowPaid }: LineChange): Order {
  if (!order) throw new LineChangeRefused('missing');
  const { detail, orderinfo } = order;
  if (detail.state === OrderState.cancelled || isVoided(detail.shopkey)) throw new LineChangeRefused('cancelled');
  if (orderinfo.paid && orderinfo.paid !== 'pay-failed' && !allowPaid) throw new LineChangeRefused('paid');
  return { ...order, detail: { ...detail, item: withLineIds(detail.item ?? []) } };
}
