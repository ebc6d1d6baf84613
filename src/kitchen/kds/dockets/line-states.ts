import { lineKey, LineState } from '#records';
import { lineStateOf, needsCooking, type OrderFields } from '#records/confirm';
import type { Kitchen } from '../kitchen';
import type { KitchenOptions } from '../setting/options';
import type { Tap } from './docket-list';
import type { KdsDocket, KdsLine } from './kds-docket';

/** Where nobody carries food from a hall screen, a cooked line counts as served. */
export const finishedState = ({ instantlyDone, skipItemStateReady }: KitchenOptions) =>
  instantlyDone && skipItemStateReady ? LineState.served : LineState.ready;

export function stateAfterTap(state: LineState, options: KitchenOptions): LineState {
  if (options.itemcontrol) return state === LineState.waiting ? LineState.preparing : LineState.waiting;
  if (state === LineState.waiting && options.doubleTapItem) return LineState.preparing;
  return state === LineState.waiting || state === LineState.preparing ? finishedState(options) : LineState.waiting;
}

export interface StateChange {
  tap: Tap;
  /** The lines that are printed on slips of their own. */
  prints: KdsLine[];
}

export function lineChange(line: KdsLine, state: LineState, options: KitchenOptions): StateChange {
  const key = lineKey(line.indexorg);
  const itemstate = { [key]: state };
  if (options.itemcontrol) return { tap: { itemstate }, prints: [] };
  if (state === LineState.waiting) return { tap: { itemstate, itemPrintState: { [key]: false } }, prints: [] };
  const prints = options.separateDocketPrint && state === finishedState(options) ? [line] : [];
  return { tap: { itemstate, ...printFlags(prints) }, prints };
}

/**
 * Finishes the station's own lines, and takes the docket off its screen. Other stations' lines stay as they are. So does what others get
 * too, as whoever pours the tea has not cooked the fish: when nothing else is left to cook, the next bump finishes it. `isNext`: there
 * was one here before.
 */
export function bump(docket: KdsDocket, kitchen: Pick<Kitchen, 'station' | 'otherStations' | 'options'>, isNext = false): StateChange {
  const { lines, itemPrintState } = docket;
  const { station, options } = kitchen;
  const others = kitchen.otherStations.filter(other => other.takesOrder(docket));
  const own = lines.filter(line => !line.canceled && (station.owns(line) || !others.some(other => other.takesLine(line))));
  const areOthersCooking = others.some(other =>
    docket.detail.item.some((line, at) => needsCooking(lineStateOf(docket, at)) && !station.takesLine(line) && other.owns(line)),
  );
  const isOnlySharedLeft = (isNext || !own.length) && !own.some(({ state }) => needsCooking(state)) && !areOthersCooking;
  const unserved = (isOnlySharedLeft ? lines : own).filter(({ state }) => state > LineState.served);
  const prints = options.separateDocketPrint ? unserved.filter(({ indexorg }) => !itemPrintState?.[lineKey(indexorg)]) : [];
  // A line that is ready already is not written again: the hall may have served it while this device was away.
  const finished = unserved.filter(({ state }) => state !== finishedState(options));
  const itemstate = Object.fromEntries(finished.map(({ indexorg }) => [lineKey(indexorg), finishedState(options)]));
  return { tap: { nextstate: true, itemstate, ...printFlags(prints) }, prints };
}

const printFlags = (lines: KdsLine[]): Tap =>
  lines.length ? { itemPrintState: Object.fromEntries(lines.map(({ indexorg }) => [lineKey(indexorg), true])) } : {};

/** One path for each line, so that stations which share an order never overwrite each other. */
export function pathsOf({ nextstate, ...maps }: Tap) {
  const lines = Object.entries(maps).flatMap(([field, map]) => Object.entries(map ?? {}).map(([key, value]) => [`${field}.${key}`, value]));
  return { ...Object.fromEntries(lines), ...(nextstate && { nextstate }) } as OrderFields;
}
