import { deviceKeys } from '#app';
import type { Docket } from '#pos/orders';
import { lineKey, LineState, OrderState } from '#records';
import { lineStateOf } from '#records/confirm';
import { withLineIds } from '#records/line-changes/ids';
import { askOnce, tellFailure } from '#ui';
import type { KdsDocket, KdsLine } from '../dockets/kds-docket';
import { pathsOf } from '../dockets/line-states';
import type { KdsPage } from '../kds.page';
import { storedOrder } from './stored-order';

export const LOCAL_HISTORY_LENGTH = 50;

/** A line that was finished on this device in item control. */
export interface LocalKdsHistoryEntry extends Omit<KdsLine, 'state'> {
  order: Pick<Docket, 'orderkey' | 'orderinfo' | 'detail'>;
  savedateHistory?: Date;
  /** The state that it had before. */
  stateForHistory: LineState;
}

export async function readLocalHistory(page: KdsPage) {
  const stored = (await page.held.latest('local history', page.storage.get(deviceKeys.localKDSHistory))) as LocalKdsHistoryEntry[] | null;
  page.localhistory = (stored ?? []).filter(({ order }) => order?.detail?.shopkey === page.shopkey);
}

function keep(page: KdsPage, entries: LocalKdsHistoryEntry[]) {
  page.localhistory = entries.slice(0, LOCAL_HISTORY_LENGTH);
  page.storage.save(deviceKeys.localKDSHistory, page.localhistory);
}

export function saveLocalHistory(page: KdsPage, { orderkey, orderinfo, detail }: KdsDocket, { state, ...line }: KdsLine) {
  const entry: LocalKdsHistoryEntry = {
    ...line,
    order: { orderkey, orderinfo, detail },
    savedateHistory: new Date(),
    stateForHistory: state,
  };
  // Typed lines have no key, and only their names tell them apart.
  const dish = ({ menukey, menuname }: LocalKdsHistoryEntry) => menukey || menuname;
  const at = page.localhistory.findIndex(other => other.order.orderkey === orderkey && dish(other) === dish(entry));
  keep(page, at < 0 ? [entry, ...page.localhistory] : page.localhistory.with(at, entry));
}

const restoreKinds = { order: 'Completed Order', item: 'Served Item', readyItem: 'Ready Item' };
type RestoreKind = keyof typeof restoreKinds;

export async function confirmRestoreItem(page: KdsPage, kind: RestoreKind) {
  const question = { header: `Restore ${restoreKinds[kind]}`, message: 'Are you sure you want to restore this item?', ok: 'Restore' };
  return !!(await askOnce(page.heldInView, 'restore question', () => page.messages.confirm(question)));
}

/** The order is read again after each question, because it may change while one is open. */
export async function restoreItemFromLocalStorage(
  page: KdsPage,
  entry: LocalKdsHistoryEntry,
  confirmed: RestoreKind[] = [],
): Promise<void> {
  const order = await page.heldInView.latest('restore', storedOrder(page, entry.order.orderkey));
  if (!order) return;
  const { state, item } = order.detail;
  if (state === OrderState.cancelled) return page.presentToast('Cancelled order can not be restored.');
  const index = withLineIds(item).findIndex(({ lineId }) => lineId === entry.lineId);
  const lineState = index < 0 ? LineState.cancelled : lineStateOf(order, index);
  if (lineState === LineState.cancelled) return page.presentToast('Cancelled item can not be restored.');

  const needed = { order: state === OrderState.done, item: lineState === LineState.served };
  const question = (['order', 'item'] as const).find(kind => needed[kind] && !confirmed.includes(kind));
  if (question) {
    if (await confirmRestoreItem(page, question)) await restoreItemFromLocalStorage(page, entry, [...confirmed, question]);
    return;
  }

  const key = lineKey(index);
  const reopens = state === OrderState.done || state === OrderState.ready;
  try {
    await page.progress.markLines(order, {
      ...pathsOf({ itemstate: { [key]: LineState.preparing }, itemPrintState: { [key]: false } }),
      ...(reopens && { 'detail.state': OrderState.preparing }),
    });
    keep(
      page,
      page.localhistory.filter(other => other !== entry),
    );
  } catch (error) {
    tellFailure(page.messages, 'The item was not restored.', error);
  }
}
