import { businessDay, type DeliveryJob, type Order, type OrderInfo, type Shop, shopDate } from '#records';
import { type OrderDraft, type PlacedOrder, sharedCartPath } from '#records/sale';
import { type Documents, serverTime, type Writer } from '../../../firestore/documents';
import type { Resources } from '../../function';

/** Numbers from 300 on mark orders that a device had to write itself. */
const LAST_SHORT_NUMBER = 299;

/** An order that may be written as it stands. Plain data, so it can be kept while a card takes a further step. */
export interface AcceptedOrder {
  id: string;
  orderdata: OrderDraft;
  useshortno: boolean;
  job?: Omit<DeliveryJob, 'createdDate'>;
  handovers?: string[];
}

interface Additions {
  /** The payment's marks: `paid`, `piid` and the like. */
  marks?: Partial<OrderInfo>;
  /** Further writes that are stored with the order or not at all. */
  alongside?: (batch: Writer, order: OrderDraft) => void;
}

/** The answer that the first request under this id got. */
export function placedBefore(documents: Documents, id: string): PlacedOrder | undefined {
  const stored = documents.get<Order>(`order/${id}`);
  return stored && { id, shortno: stored.orderinfo.shortno };
}

/** Writes the order with its date, short number and driver's job, unless its id is taken: then nothing is written. */
export function createOrder(accepted: AcceptedOrder, { documents, now }: Resources, { marks, alongside }: Additions = {}): PlacedOrder {
  const { id, orderdata, job, handovers = [] } = accepted;
  const first = placedBefore(documents, id);
  if (first) return first;

  const { shopkey, tableno } = orderdata.detail;
  const orderinfo = { ...orderdata.orderinfo, ...marks };
  documents.batch(batch => {
    if (accepted.useshortno || orderinfo.autoshortno) orderinfo.shortno = drawShortNumber(shopkey, now, documents, batch);
    batch.create(`order/${id}`, { ...orderdata, orderinfo: { ...orderinfo, orderdate: serverTime() } });
    if (job) batch.set(`delivery/${id}`, { ...job, paid: orderinfo.paid ?? null, createdDate: serverTime() });
    if (tableno != null) for (const handover of handovers) batch.delete(`${sharedCartPath(shopkey, tableno)}/${handover}`);
    alongside?.(batch, { ...orderdata, orderinfo });
  });
  return { id, shortno: orderinfo.shortno };
}

/** Each shop counts from 1 on each of its business days. */
function drawShortNumber(shopkey: string, now: Date, documents: Documents, batch: Writer): number {
  const shop = documents.get<Shop>(`list/${shopkey}`) ?? {};
  const day = businessDay(shopDate(shop, now), shop.resettime).start.toDateString();
  const path = `server/shortNumbers/shops/${shopkey}`;
  const counter = documents.get<{ day: string; last: number }>(path);
  const next = counter?.day === day ? (counter.last % LAST_SHORT_NUMBER) + 1 : 1;
  batch.set(path, { day, last: next });
  return next;
}
