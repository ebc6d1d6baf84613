import {
  type DeliveryJob,
  type DriverAssignment,
  type Order,
  type OrderLine,
  type OrderLineExtra,
  OrderState,
  roundToCent,
} from '#records';

/** An order as the staff's screens hold it. It is never changed in place: a changed order is a new docket. */
export interface Docket extends Order, DocketMarks {
  orderkey: string;
  /** Its place in the day, from 1. */
  index: number;
  /** The sum of all line totals. */
  totalamount: number;
  /** The sum and the number of the lines that are not cancelled. Dishes that are taken away cost what their plates do, which nobody counts. */
  calcedtotal: number;
  activeitem: number;
  /** This device has placed it without a connection, and the server does not have it yet. */
  pending?: boolean;
  /** Stored on a market's own delivery; the distance is in km. */
  deliveryinfo?: Partial<Pick<DeliveryJob, 'customer' | 'customer_position'>> & { distance?: number; deliveryfee?: number };
}

/** What the board notes on a docket beside the selected lines (`checked`, `detail.checkedcount`). None of it is stored. */
export interface DocketMarks {
  /** The driver of a delivery that the platform's own drivers bring. */
  deliverydata?: DriverAssignment | null;
  /** No driver is looked for any more. */
  isCalledOff?: boolean;
  /** Its kitchen docket has just been printed. */
  disabledPrint?: boolean;
  /** What is unfolded: the table options, the cancellation details, the action bar's further options, the developer's block. */
  moreon?: boolean;
  tooltipon?: boolean;
  isOpened?: boolean;
  devTool?: boolean;
  /** The note as it is being typed; unset while it is not edited. */
  noteDraft?: string;
}

const isMap = (value: unknown) => typeof value === 'object' && value !== null && !Array.isArray(value);
const mapOf = <T>(value: T | undefined) => (isMap(value) ? value : {}) as T;
/** `Number` itself fails on some maps. */
const amountOf = (stored: unknown) => (typeof stored === 'object' ? 0 : Number(stored) || 0);
const sumOf = (lines: OrderLine[]) => roundToCent(lines.reduce((sum, line) => sum + amountOf(line.total), 0));

const platesOf = (lines: OrderLine[]) =>
  roundToCent(lines.reduce((sum, { selectedPlate, quantity }) => sum + amountOf(selectedPlate?.price) * amountOf(quantity), 0));

/** A state that is stored as text counts; one that does not exist is none, and the board then asks to confirm the order. */
const stateOf = (stored: unknown) => Object.values(OrderState).find(state => state === stored || String(state) === stored)!;

const isListOfMaps = (value: unknown) => Array.isArray(value) && value.every(isMap);

const isReadable = ({ nameArr }: OrderLineExtra) => nameArr == null || Array.isArray(nameArr);

/** A broken line keeps its place, because the line states go by position. */
function readableLine(stored: OrderLine): OrderLine {
  const line = mapOf(stored);
  if (line.extra == null || (isListOfMaps(line.extra) && line.extra.every(isReadable))) return line;
  const options = Array.isArray(line.extra) ? line.extra.filter(isMap) : [];
  return { ...line, extra: options.map(option => (isReadable(option) ? option : { ...option, nameArr: undefined })) };
}

/** Whatever is stored, the docket has its two maps and lists that can be read, so that one broken order never blanks a screen. */
export function docketOf(orderkey: string, order: Order, index = 0): Docket {
  const detail = mapOf(order.detail);
  const item = Array.isArray(detail.item) ? detail.item.map(readableLine) : [];
  const active = item.filter(line => !line.canceled);
  const orderinfo = mapOf(order.orderinfo);
  return {
    ...order,
    orderinfo,
    detail: { ...detail, item, state: stateOf(detail.state), ...(!isListOfMaps(detail.shopcatelist ?? []) && { shopcatelist: null }) },
    orderkey,
    index,
    totalamount: sumOf(item),
    calcedtotal: roundToCent(sumOf(active) + (orderinfo.pickup === 'pickup' ? platesOf(active) : 0)),
    activeitem: active.length,
  };
}
