import type { CartEntry, OrderLine } from '../cart';
import { deepCopy } from '../copy';
import { type DeliveryJob, DeliveryStatus } from '../delivery';
import { lineKey, LineState, type Order, type OrderInfo, OrderState } from '../order';
import type { OrderType, ServiceType } from '../order-type';
import { collectionPath } from '../paths';
import type { GeoPosition } from '../position';
import { feeSettings, type Sale, saleTotals } from './totals';
import type { Shop } from '../shop';
import type { StoredTime } from '../stamp';
import { findTable, tableCodePath, tableNickname, tableNumber } from '../table';

/** An order before it is stored. Whoever writes it adds the date. */
export interface OrderDraft extends Omit<Order, 'orderinfo'> {
  orderinfo: Omit<OrderInfo, 'orderdate'>;
}

/** Who orders, and what they say about it. */
export interface Orderer extends Pick<OrderInfo, 'orderno' | 'name' | 'contact' | 'uid' | 'comment' | 'wantedAt' | 'pax'> {
  /** One of the shop's own people. */
  isStaff: boolean;
  tableName?: string | number | null;
  tableType?: ServiceType | null;
}

interface DeliveryPlace {
  address: string;
  latitude: number;
  longitude: number;
}

/** What a cart sends to the function that places or charges its order. */
export interface OrderRequest {
  /** The order's document id. A request that is repeated under it makes no second order. */
  id: string;
  orderdata: OrderDraft;
  useshortno: boolean;
  /** The device's zone, by which a shop without one of its own is open and priced. */
  timeZone?: string;
  /** The table's order code as the guest typed it. */
  tblpwd?: string;
  /** Got for the code: others on the guest's Wi-Fi may have tried too many wrong ones since. */
  pass?: string;
  /** The id of the code that the guest has scanned. */
  qrkey?: string;
  /** The last move from the table of which the guest's phone has heard, in milliseconds; 0 for none. */
  lastMove?: number;
  delivery?: DeliveryPlace & { ordernote: string | null };
  /** The documents of the table's shared cart that the order is made of. */
  handovers?: string[];
}

export interface PlacedOrder {
  id: string;
  shortno?: OrderInfo['shortno'];
}

/** Why a function did not take an order that a customer can put right. */
export type OrderRefusal =
  | {
      reason: 'closed' | 'pickupTime' | 'timePassed' | 'table' | 'orderCode' | 'tooManyTries' | 'orderType' | 'cardOnly';
    }
  | { reason: 'address' | 'distance' | 'driver' | 'minimum' }
  /** `entry` is the cart as the shop sells it now; `gone` names the items that it sells no longer. */
  | { reason: 'changed'; entry: CartEntry; gone: string[] };

/**
 * Six digits of the clock, by tenths of a second: of whole seconds, two orders of a busy evening often had the same, and their bags were told
 * apart by nothing else. A number comes back after 27 hours.
 */
export const orderNumber = (now: Date) => String(Math.floor(now.getTime() / 100) % 1_000_000).padStart(6, '0');

export const numbered = (lines: readonly OrderLine[]) => lines.map((line, index) => ({ ...line, num: index + 1 }));

/** The line states of an order that goes straight to the kitchen's display. */
export const allWaiting = (lines: readonly OrderLine[]) => Object.fromEntries(lines.map((_, index) => [lineKey(index), LineState.waiting]));

/** The shop is paid into its own account at the payment platform. */
export const isPaidDirectly = ({ EFTPOS }: Pick<Shop, 'EFTPOS'>) => !!EFTPOS?.toMerchantBank && !!EFTPOS.detail?.storeName;

export function takesOrderType(
  settings: Pick<CartEntry, 'takeawayable' | 'dineinable' | 'deliverable'>,
  type: OrderType | null | undefined,
) {
  return !!type && ({ pickup: settings.takeawayable, dinein: settings.dineinable, delivery: settings.deliverable }[type] ?? true);
}

/** Guests can pay a delivery only by card in the app. Staff take one on the phone, too. */
export const offersDelivery = ({ deliverable, appPayable }: Pick<Shop, 'deliverable' | 'appPayable'>) =>
  (deliverable ?? true) && appPayable === true;

/** `list/{shopkey}/tableOrder/{tableno}/item/{id}`: one guest's lines, or word to a guest. */
export interface Handover {
  orderitem: OrderLine[];
  createdDate: StoredTime;
  /** Shows the access rules that its writer knows the table's code. */
  cartKey?: number;
  /** What the guest has to say to the kitchen. */
  note?: string | null;
  /** Makes the document a message to the guest of another hand-over. It outlasts the table's order, until that guest has read it. */
  takenOut?: TakenOut;
}

/** Lines of a guest that another guest's device had to leave out of the table's order. */
export interface TakenOut {
  handover: string;
  lines: OrderLine[];
  /** A rule of the shop refuses them, or they are sold no longer. */
  reason: 'rule' | 'gone';
}

export const sharedCartPath = (shopkey: string, tableno: number) => collectionPath<Handover>(tableCodePath(shopkey, tableno), 'item');

/** `list/{shopkey}/tableOrder/{tableno}/ordered/{id}`: where a guest's lines went. Nobody can hand them over again. */
export interface OrderedShare {
  orderkey: string;
  /** The `num` of each of his lines in that order. */
  lines: number[];
}

export const orderedPath = (shopkey: string, tableno: number) => collectionPath<OrderedShare>(tableCodePath(shopkey, tableno), 'ordered');

/** The limit that the access rules ask of a query of a table's cart. */
export const sharedCartLimit = (cartKey?: number) => (cartKey === undefined ? undefined : 1000 + cartKey);

/** Where tables have codes, one without a code takes no orders: else any number would do. */
export const opensTable = (stored: { pwd?: string | number | null } | undefined, typed: string | undefined) =>
  !!stored?.pwd && String(stored.pwd) === typed?.trim();

/** The unpaid order of a cart. It shares nothing with the cart's entry. */
export function buildOrder(sale: Sale, orderer: Orderer): OrderDraft {
  const { entry, pickup } = sale;
  const tableno = tableNumber(sale.table);
  const straightToKitchen = tableno !== null && !!entry.KDS && !entry.printer_autokitchen;
  const waiting = pickup === 'delivery' ? OrderState.awaitingDriver : OrderState.new;
  return {
    orderinfo: orderInfo(sale, orderer),
    detail: {
      ...deepCopy({ ...entry, item: numbered(entry.item) }),
      state: straightToKitchen ? OrderState.preparing : waiting,
      tableno,
      tableName: sale.table ? tableNickname(orderer.tableName) : null,
      ...(!!sale.table && orderer.tableType && { tableType: orderer.tableType }),
      cooktime: null,
      processdone: null,
    },
    itemstate: straightToKitchen ? allWaiting(entry.item) : {},
  };
}

/** On a line of its own, a guest's word would look like the shop's, or the system's. */
const onOneLine = (text?: string | null) => text?.replace(/\s+/g, ' ');

function orderInfo(sale: Sale, { orderno, name, contact, uid, comment, wantedAt, pax, isStaff }: Orderer): OrderDraft['orderinfo'] {
  const { entry, shop, pickup, table } = sale;
  const { ordertotal, platetotal, deliveryfee, processingFee } = saleTotals(sale);
  const tableGuest = !!table && !uid;
  const followsProgress = !table || shop.POS_options?.displayProcess === 4;
  return {
    name: onOneLine(name) || (tableGuest ? 'Table Order' : null),
    contact: onOneLine(contact) || '',
    ordertotal,
    uid: uid ?? null,
    comment: comment || null,
    ...(wantedAt && { wantedAt }),
    ...(tableGuest && { systemcomment: '' }),
    paid: null,
    piid: null,
    pax: pax ?? 0,
    customerorder: isStaff ? false : followsProgress || null,
    pickup,
    surcharge: entry.surcharge ?? 0,
    ...feeSettings(entry.customer_options, pickup),
    // Refunds, invoices and settlements work the charge out again from this mark.
    ...(sale.byCard && { addProcessingFee: processingFee !== null || null }),
    toMerchant: isPaidDirectly(shop) || null,
    ...(platetotal > 0 && { platetotal }),
    ...(pickup === 'delivery' && { deliveryfee }),
    orderno,
    ...(findTable(shop.gridSet, table)?.autoshortno && { autoshortno: true }),
  };
}

/** The driver's job for a delivery order, under the order's id. Whoever writes it adds `createdDate`. */
export function deliveryJobOf(
  { id, orderdata: { orderinfo, detail } }: Pick<OrderRequest, 'id' | 'orderdata'>,
  shop: Shop,
  to: { address: string; position: GeoPosition; ordernote: string | null },
): Omit<DeliveryJob, 'createdDate'> {
  return {
    shop: { contact: shop.contact, address: shop.address, name: shop.name, shopkey: detail.shopkey },
    // Every driver can read the open jobs of all towns: name and number come once one has accepted.
    customer: { uid: orderinfo.uid, address: to.address },
    customer_position: to.position,
    shop_position: shop.position ?? null,
    order: {
      menus: detail.item,
      orderkey: id,
      ordernote: to.ordernote,
      orderno: orderinfo.orderno,
      deliveryfee: orderinfo.deliveryfee ?? 0,
    },
    paid: orderinfo.paid ?? null,
    status: DeliveryStatus.open,
  };
}
