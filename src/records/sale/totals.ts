import type { CartEntry, OrderLine } from '../cart';
import { roundToCent } from '../money';
import type { OrderType } from '../order-type';
import type { Shop } from '../shop';
import type { CustomerOptions } from '../shop-options';
import { findTable } from '../table';

/** All that decides what a cart costs. The screen, the card charge and the order functions go by this alone. */
export interface Sale {
  entry: CartEntry;
  shop: Pick<Shop, 'gridSet' | 'POS_options' | 'EFTPOS'>;
  pickup: OrderType;
  /** The table that the order comes from. */
  table?: string | number | null;
  byCard: boolean;
  /** The older cart's rule: a small order pays a flat processing fee. */
  flatSmallFee?: boolean;
}

/** Dollars. Only `ordertotal` and `total` are rounded. */
interface Totals {
  ordertotal: number;
  platetotal: number;
  /** Lines and plates. */
  items: number;
  surchargeAmount: number;
  deliveryfee: number;
  /** Null when the order carries none. */
  processingFee: number | null;
  total: number;
}

export const TablePayMode = { cardOnly: 1, cardOrCounter: 2 } as const;

export const USUAL_FEE_RATE = 5;
const SMALL_ORDER = { upTo: 9, fee: 0.45 };
const DELIVERY_FEE = 5;

/** What the lines must come to for a delivery without a fee. */
export const FREE_DELIVERY_FROM = 30;
/** The least that lines and plates of a delivery must come to. */
export const DELIVERY_MINIMUM = 10;
export const isBelowMinimum = ({ items }: Pick<Totals, 'items'>, pickup: OrderType) =>
  pickup === 'delivery' && roundToCent(items) < DELIVERY_MINIMUM;

/** Cancelled lines count in no total. */
export const linesTotal = (lines: readonly OrderLine[]) =>
  roundToCent(lines.reduce((sum, line) => sum + (line.canceled ? 0 : line.total), 0));

/** A plate never takes anything off. */
export const platesTotal = (lines: readonly OrderLine[]) =>
  lines.reduce((sum, line) => sum + (line.canceled ? 0 : Math.max(line.selectedPlate?.price ?? 0, 0) * line.quantity), 0);

/** Like a breakfast that comes with the room, unless the counter is to say what it costs. */
export const costsNothing = (lines: readonly OrderLine[]) =>
  !linesTotal(lines) && !platesTotal(lines) && !lines.some(line => line.requirePrice);

/** The fee settings that an order records; the rates are percent. */
export function feeSettings(options: CustomerOptions | null | undefined, pickup: OrderType) {
  const takeaway = pickup === 'pickup' ? options : undefined;
  return {
    addProcessingFee: options?.addProcessingFee || null,
    customerFeeRate: takeaway?.customerFeeRateForTakeaway || options?.customerFeeRate || null,
    appFeeRate: takeaway?.appFeeRateForTakeaway || options?.appFeeRate || USUAL_FEE_RATE,
  };
}

/** How guests at a table pay on their phones; undefined when they do not. */
export function tablePayMode({ entry, shop, table }: Pick<Sale, 'entry' | 'shop' | 'table'>): number | undefined {
  return findTable(shop.gridSet, table)?.apppayRequired ? TablePayMode.cardOnly : entry.tableOrderPayMode || undefined;
}

export function saleTotals(sale: Sale): Totals {
  const ordertotal = linesTotal(sale.entry.item);
  const platetotal = platesTotal(sale.entry.item);
  const items = ordertotal + platetotal;
  const surchargeAmount = (items * (sale.entry.surcharge ?? 0)) / 100;
  const deliveryfee = sale.pickup === 'delivery' && ordertotal < FREE_DELIVERY_FROM ? DELIVERY_FEE : 0;
  const processingFee = processingFeeOn(items + surchargeAmount, sale);
  const total = roundToCent(items + surchargeAmount + deliveryfee + (processingFee ?? 0));
  return { ordertotal, platetotal, items, surchargeAmount, deliveryfee, processingFee, total };
}

/** A card at a table always carries the fee, a delivery never. */
function processingFeeOn(amount: number, sale: Sale): number | null {
  const { addProcessingFee, customerFeeRate } = feeSettings(sale.entry.customer_options, sale.pickup);
  const applies = addProcessingFee || (sale.table && tablePayMode(sale));
  if (!applies || !sale.byCard || sale.pickup === 'delivery') return null;

  const flat = sale.flatSmallFee && roundToCent(amount) <= SMALL_ORDER.upTo && (!customerFeeRate || sale.pickup === 'pickup');
  return flat ? SMALL_ORDER.fee : (amount * (customerFeeRate ?? USUAL_FEE_RATE)) / 100;
}
