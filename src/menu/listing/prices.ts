import { bestDiscount, discounted, discountFor, type MenuItem, type OrderType, ownDiscount, priceFor } from '#records';
import type { FinalPrices, WindowMarks } from './listed';

/**
 * The item's three prices after the discount that wins for the current order type. The item's own discount lowers
 * the prices of the order types it is ticked for or, with `reach` "all", every price once it is ticked for the current one.
 */
export function finalPrices(item: MenuItem & Partial<WindowMarks>, current: OrderType, reach: 'ticked' | 'all' = 'ticked'): FinalPrices {
  const categoryRate = item.isLimittimeNow ? item.discountrate_fromCat : 0;
  const best = bestDiscount(priceFor(item, current), discountFor(item, current), categoryRate);
  const perType = reach === 'ticked' && best?.target !== 'category';
  const price = (type: OrderType) => discounted(priceFor(item, type), perType ? discountFor(item, type) : best);
  const hasDiscount = !!(ownDiscount(item) || item.discountrate_fromCat);
  return {
    finalPrice_takeaway: price('pickup'),
    finalPrice_delivery: price('delivery'),
    finalPrice_dinein: price('dinein'),
    discountTarget: best?.target ?? (perType && hasDiscount ? 'menu' : null),
  };
}
