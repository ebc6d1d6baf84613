import type { AmountUnit, MenuItem, PlateItem } from './menu-item';
import { type OrderType, serviceTypeOf } from './order-type';

type Prices = Pick<MenuItem, 'price_pickup' | 'price_delivery' | 'price_dinein'>;

export interface Discount {
  rate: number;
  type: AmountUnit;
}

/** A stored price as dollars. Imported menus hold texts, blanks and nulls; what is no amount from 0 up is no price. */
function amountOf(stored: unknown): number | undefined {
  const amount = typeof stored === 'string' && stored.trim() ? Number(stored) : stored;
  return typeof amount === 'number' && Number.isFinite(amount) && amount >= 0 ? amount : undefined;
}

const storedPrice = (item: Prices, type: OrderType) => amountOf(item[`price_${type}`]) ?? amountOf(item.price_pickup);

/** What a menu item costs for an order type, before discounts; without a price of its own there, the takeaway price. See `hasNoPrice`. */
export const priceFor = (item: Prices, type: OrderType): number => storedPrice(item, type) ?? 0;

/** Nobody can order it: it has no price, and gets none at the counter. */
export const hasNoPrice = (item: Prices & Pick<MenuItem, 'requirePrice'>, type: OrderType) =>
  !item.requirePrice && storedPrice(item, type) === undefined;

/** Whether the price is left to the counter. Only the order type's own price counts here. */
export const isPriceMissing = (item: Prices & Pick<MenuItem, 'requirePrice'>, type: OrderType) =>
  !!item.requirePrice && !amountOf(item[`price_${type}`]);

/** The item's own discount, whichever order types it is ticked for. */
export function ownDiscount({ discountrate, discounttype }: MenuItem): Discount | undefined {
  return discountrate && discountrate > 0 ? { rate: discountrate, type: discounttype === '$' ? '$' : '%' } : undefined;
}

/** The item's own discount, if it is ticked for the order type. */
export const discountFor = (item: MenuItem, type: OrderType) =>
  item.discount_ordertype?.[serviceTypeOf(type)] ? ownDiscount(item) : undefined;

/** A price less a discount; never below nothing. It may hold parts of a cent: only a line's total is rounded. */
export function discounted(price: number, discount: Discount | undefined): number {
  if (!discount) return price;
  const left = price - (discount.type === '$' ? discount.rate : (price * discount.rate) / 100);
  // Six decimals drop the noise of binary fractions, so that equal discounts compare as equal.
  return Math.max(0, Number(left.toFixed(6)));
}

/** The item's own discount or its category's percentage, whichever takes off more; a tie goes to the category. */
export function bestDiscount(
  price: number,
  own: Discount | undefined,
  categoryRate = 0,
): (Discount & { target: 'menu' | 'category' }) | undefined {
  const ofCategory: Discount = { rate: categoryRate, type: '%' };
  if (categoryRate > 0 && discounted(price, ofCategory) <= discounted(price, own)) return { ...ofCategory, target: 'category' };
  return own && { ...own, target: 'menu' };
}

/** What a customer pays for one of the item. `categoryRate` is that of its category's window, while it is open. */
export function finalPrice(item: MenuItem, type: OrderType, categoryRate = 0): number {
  const price = priceFor(item, type);
  return discounted(price, bestDiscount(price, discountFor(item, type), categoryRate));
}

/** In a market: the unit price that a quantity has earned, if any. */
export function quantityPrice(item: MenuItem, type: OrderType, quantity: number): number | undefined {
  const tier = item.pricediffbyquantity;
  if (!tier?.quantity || quantity < tier.quantity) return undefined;
  return amountOf(type === 'delivery' ? tier.deliveryprice : tier.pickupprice);
}

/** The plate an item is sold by, as the shop lists it today. */
export function plateOf(item: Pick<MenuItem, 'selectedPlate' | 'selectedPlateIdx'>, plates?: readonly PlateItem[]): PlateItem | undefined {
  const index = item.selectedPlateIdx ?? -1;
  const own = item.selectedPlate;
  if (!own || index < 0) return undefined;
  // The position is only a hint: it goes stale when plates are moved or removed.
  return [plates?.[index], ...(plates ?? [])].find(plate => plate && plate.key === own.key) ?? own;
}
