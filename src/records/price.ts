import type { AmountUnit, MenuItem, PlateItem } from './menu-item';
import { toCents } from './money';
import { type OrderType, serviceTypeOf } from './order-type';

type Prices = Pick<MenuItem, 'price_pickup' | 'price_delivery' | 'price_dinein'>;

export interface Discount {
  rate: number;
  type: AmountUnit;
}

/** What a menu item costs for an order type, before discounts; without a price of its own there, the takeaway price. */
export function priceFor(item: Prices, type: OrderType): number {
  const own = item[`price_${type}`];
  return own != null && own >= 0 ? own : item.price_pickup;
}

/** Whether the price is left to the counter. Only the order type's own price counts here. */
export const isPriceMissing = (item: Prices & Pick<MenuItem, 'requirePrice'>, type: OrderType) =>
  !!item.requirePrice && !item[`price_${type}`];

/** The item's own discount, if it holds for the order type. */
export function discountFor(item: MenuItem, type: OrderType): Discount | undefined {
  const { discountrate: rate = 0, discounttype, discount_ordertype } = item;
  return rate > 0 && discount_ordertype?.[serviceTypeOf(type)] ? { rate, type: discounttype ?? '%' } : undefined;
}

/** A price less a discount; never below nothing. */
export function discounted(price: number, discount: Discount | undefined): number {
  if (!discount) return price;
  return Math.max(0, toCents(price - (discount.type === '$' ? discount.rate : (price * discount.rate) / 100)));
}

/** The price less the item's own discount or its category's percentage, whichever takes off more. */
export function finalPrice(item: MenuItem, type: OrderType, categoryRate = 0): number {
  const price = priceFor(item, type);
  return Math.min(discounted(price, discountFor(item, type)), discounted(price, { rate: categoryRate, type: '%' }));
}

/** In a market: the unit price that a quantity has earned, if any. */
export function quantityPrice(item: MenuItem, type: OrderType, quantity: number): number | undefined {
  const tier = item.pricediffbyquantity;
  if (!tier?.quantity || quantity < tier.quantity) return undefined;
  return type === 'delivery' ? tier.deliveryprice : tier.pickupprice;
}

/** The plate an item is sold by, as the shop lists it today. */
export function plateOf(item: Pick<MenuItem, 'selectedPlate' | 'selectedPlateIdx'>, plates?: readonly PlateItem[]): PlateItem | undefined {
  const index = item.selectedPlateIdx ?? -1;
  return item.selectedPlate && index >= 0 ? (plates?.[index] ?? item.selectedPlate) : undefined;
}
