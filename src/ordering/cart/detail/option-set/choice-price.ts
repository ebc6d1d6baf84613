import { isMultipleChoice, type MenuItem, type OrderType, priceFor } from '#records';
import { countedCost, type MarkedChoice, type MarkedSet } from '#records/lines';
import { PricePipe } from '#ui';

const price = new PricePipe();

/** The price at the end of a choice's row. With `direct`, staff or the table's tablet take the order. */
export function choicePriceText(menu: MenuItem, set: MarkedSet, choice: MarkedChoice, type: OrderType, direct: boolean): string {
  const cost = countedCost(choice, type);
  if (choice.qty && cost) return price.transform(cost, 'extra');
  if (isMultipleChoice(set)) return set.atmaxprice ? `@ ${price.transform(cost)}` : price.transform(cost, 'extra');
  return direct && set.inclusiveprice ? price.transform(Math.abs(priceFor(menu, type) + cost)) : price.transform(cost, 'extra');
}
