import { pause } from '#platform';
import { LineState } from '#records';
import { type Goal, needsCooking } from '#records/confirm';
import { tellFailure, whileShown } from '#ui';
import { redraw } from '../feed';
import { confirmRestoreItem, saveLocalHistory } from '../history/local-history';
import { followConclusion, saveKitchenHistory_server } from '../history/shop-history';
import type { KdsPage } from '../kds.page';
import { withTap } from './docket-list';
import { dishOf, type KdsDocket, type KdsLine } from './kds-docket';
import { bump, type StateChange, finishedState, lineChange, pathsOf, stateAfterTap } from './line-states';

const DOUBLE_TAP_MS = 750;
const HISTORY_DELAY_MS = 1000;
/** A write is answered a moment before the feed shows it. */
const FEED_LAG_MS = 50;

/** The order as it stands now. A card that is only being held in place has none. */
const newest = (page: KdsPage, { orderkey }: KdsDocket) => page.orders.find(order => order.orderkey === orderkey);

export async function itemstateChange(page: KdsPage, tapped: KdsDocket, index: number, mode?: 'done') {
  const { options } = page;
  const lineId = tapped.lines.find(({ indexorg }) => indexorg === index)?.lineId;
  const lineNow = () => newest(page, tapped)?.lines.find(line => line.lineId === lineId && !line.canceled);
  const before = lineNow()?.state;
  if (before === undefined || (options.itemcontrol && !needsCooking(before))) return;
  if (before === finishedState(options) && !(await confirmRestoreItem(page, 'readyItem'))) return;

  // While the question was open, the line may have moved, or been served or cancelled.
  const [order, line] = [newest(page, tapped), lineNow()];
  if (!order || line?.state !== before) return;
  const state = mode === 'done' ? finishedState(options) : stateAfterTap(before, options);
  const change = lineChange(line, state, options);
  if (state === LineState.waiting || state === LineState.preparing) return write(page, order, change);

  if (options.itemcontrol) {
    saveLocalHistory(page, order, line);
    page.steady.isHeld = false;
  } else {
    const save = () => saveKitchenHistory_server(page, newest(page, order) ?? withTap(order, change.tap));
    page.held.after(historyOf(order), HISTORY_DELAY_MS, save);
  }
  await write(page, order, change, options.itemcontrol ? 'cooked' : 'bumped');
}

const historyOf = ({ orderkey }: KdsDocket) => `history of ${orderkey}`;

export async function nextState(page: KdsPage, order: KdsDocket) {
  const now = Date.now();
  const isFirstOfTwo = page.options.doubleTap && now - (page.lastTimeTap ?? 0) > DOUBLE_TAP_MS;
  page.lastTimeTap = isFirstOfTwo ? now : undefined;
  if (!isFirstOfTwo) await nextStateProcess(page, order);
}

async function nextStateProcess(page: KdsPage, tapped: KdsDocket) {
  const order = newest(page, tapped);
  if (!order) return;
  const change = bump(order, page.options);
  page.steady.isHeld = false;
  page.held.release(historyOf(order));
  // Before the lines: a station that finds them finished notes the order's new state in the entry, and this must not come after that.
  saveKitchenHistory_server(page, withTap(order, change.tap));
  await write(page, order, change, 'bumped');
}

/** With `when`, the order moves on if that was its last open line. */
async function write(page: KdsPage, order: KdsDocket, { tap, prints }: StateChange, when?: Goal['when']) {
  const { orderkey } = order;
  const endAnticipation = page.list.anticipate(orderkey, tap);
  redraw(page);
  for (const { indexorg } of prints) void page.printMenu(order, indexorg);
  try {
    if (when) {
      const becomes = page.options.instantlyDone ? 'done' : 'ready';
      const goal: Goal = { when, becomes, autoRemovePaidDocketWhenDone: page.gv.autoRemovePaidDocketWhenDone };
      const { concluded } = await page.progress.finishLines(order, pathsOf(tap), goal);
      void concluded.then(conclusion => conclusion && followConclusion(page, orderkey, conclusion));
    } else await page.progress.markLines(order, pathsOf(tap));
    await pause(FEED_LAG_MS);
  } catch (error) {
    page.held.release(historyOf(order));
    tellFailure(page.messages, 'The docket was not changed.', error);
  }
  endAnticipation();
  redraw(page);
}

export async function filterDuplicates(page: KdsPage, line: KdsLine) {
  if (page.duplicateFilter) return endDuplicateFilter(page);
  const dish = (page.duplicateFilter = dishOf(line));
  page.steady.isHeld = false;
  redraw(page);
  // Shown past `Messages`, where the next toast would take its place. Without it nobody would know that dishes are hidden.
  const look = { position: 'bottom', color: 'danger', duration: 0 } as const;
  const notice = page.presenter.show({
    kind: 'toast',
    ...look,
    message: `Filtered all ${line.menuname}`,
    buttons: [{ text: 'Filter Off' }],
  });
  await whileShown(page.heldInView, 'duplicate filter', notice).closed;
  if (page.duplicateFilter === dish) endDuplicateFilter(page);
}

export function endDuplicateFilter(page: KdsPage) {
  page.duplicateFilter = undefined;
  page.heldInView.release('duplicate filter');
  page.steady.isHeld = false;
  redraw(page);
}
