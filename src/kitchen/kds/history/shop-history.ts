import { keepWatching, serverTime } from '#platform';
import { type Conclusion, type Docket, docketOf } from '#pos/orders/display';
import { docIn, type KitchenHistoryEntry, kitchenHistoryPath, LineState, OrderState } from '#records';
import { lineStateOf } from '#records/confirm';
import { askOnce, tellFailure } from '#ui';
import type { KdsPage } from '../kds.page';
import { storedOrder } from './stored-order';

const maxHistorycount = 30;

export type HistoryDocket = Docket & Pick<KitchenHistoryEntry, 'kdsdoneDate'>;

const entryPath = ({ shopkey }: KdsPage, orderkey: string) => docIn(kitchenHistoryPath(shopkey), orderkey);
const entryOf = ({ kdshistory }: KdsPage, orderkey: string) => kdshistory.find(entry => entry.orderkey === orderkey);
const onlyWarn = (error: unknown) => console.warn('The kitchen history was not changed.', error);

export function setKdsHistory(page: KdsPage) {
  const made = new WeakMap<object, HistoryDocket>();
  const query = { collection: kitchenHistoryPath(page.shopkey), orderBy: [['kdsdoneDate', 'desc']], limit: maxHistorycount } as const;
  page.held.open('history', () =>
    keepWatching(page.db, query, {
      next: ({ docs }) => {
        for (const { id, data } of docs) if (!made.has(data)) made.set(data, { ...docketOf(id, data), kdsdoneDate: data.kdsdoneDate });
        page.kdshistory = docs.map(({ data }) => made.get(data)!);
      },
    }),
  );
}

export function saveKitchenHistory_server(page: KdsPage, { orderkey, detail, orderinfo, itemstate = {}, itemPrintState }: Docket) {
  const oldest = page.kdshistory.at(maxHistorycount - 1);
  page.db
    .batch(writes => {
      if (oldest && oldest.orderkey !== orderkey) writes.delete(entryPath(page, oldest.orderkey));
      writes.set(entryPath(page, orderkey), { detail, orderinfo, itemstate, itemPrintState, kdsdoneDate: serverTime() });
    })
    .catch(onlyWarn);
}

export function refreshHistoryState(page: KdsPage, { orderkey, detail: { state } }: Docket) {
  const entry = entryOf(page, orderkey);
  if (entry && entry.detail.state !== state) page.db.update(entryPath(page, orderkey), { 'detail.state': state }).catch(onlyWarn);
}

/** An entry is saved from the screen's copy. The stored order has the other stations' lines too, and a done one leaves the feed. */
export function followConclusion(page: KdsPage, orderkey: string, { order, fields }: Conclusion) {
  if (!fields || !entryOf(page, orderkey)) return;
  page.db.update(entryPath(page, orderkey), { 'detail.state': fields['detail.state'], itemstate: order.itemstate }).catch(onlyWarn);
}

export async function removehistory(page: KdsPage, { orderkey }: HistoryDocket) {
  await page.db.delete(entryPath(page, orderkey)).catch(error => tellFailure(page.messages, 'The entry was not removed.', error));
}

export async function restoreNew(page: KdsPage, entry: HistoryDocket, isConfirmed = false): Promise<void> {
  const order = await page.heldInView.latest('restore', storedOrder(page, entry.orderkey));
  if (!order) return;
  if (order.detail.state === OrderState.cancelled) return page.presentToast('Cancelled Order cannot be restored.');

  const finished: LineState[] = [LineState.ready, LineState.served];
  if (!entry.detail.item.some((line, index) => page.station.cooks(line) && finished.includes(lineStateOf(entry, index))))
    return page.presentToast('No items matched with current category setting');

  if (order.detail.state !== OrderState.done || isConfirmed) return doResotre(page, order);
  const question = { header: 'Completed Order', message: 'Are you sure to restore completed order?', ok: 'Confirm' };
  // It is read again, because it may be cancelled while the question is open.
  if (await askOnce(page.heldInView, 'restore question', () => page.messages.confirm(question))) await restoreNew(page, entry, true);
}

async function doResotre(page: KdsPage, order: Docket) {
  const restorable: OrderState[] = [OrderState.preparing, OrderState.ready, OrderState.done];
  if (!restorable.includes(order.detail.state)) return;
  try {
    await page.progress.markLines(order, { nextstate: false, 'detail.state': OrderState.preparing });
    await page.db.delete(entryPath(page, order.orderkey)).catch(onlyWarn);
  } catch (error) {
    tellFailure(page.messages, 'The order was not restored.', error);
  }
}
