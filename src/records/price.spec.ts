import { menuItem } from '#testing/records';
import { describe, expect, it } from 'vitest';
import { availability, type MenuItem } from './menu-item';
import { choiceCost, dailyOptionName, type OptionSet } from './menu-option';
import type { OrderType } from './order-type';
import { bestDiscount, finalPrice, isPriceMissing, plateOf, priceFor, quantityPrice } from './price';
import { dayNames } from './time-text';

type Case<Result> = [why: string, item: Partial<MenuItem>, type: OrderType, result: Result];

describe('a menu item', () => {
  it.each<Case<number>>([
    ['its own price', { price_dinein: 5 }, 'dinein', 5],
    ['nothing when that price is 0', { price_delivery: 0 }, 'delivery', 0],
    ['the takeaway price without one', { price_delivery: undefined }, 'delivery', 4.5],
    ['the takeaway price for a null', { price_dinein: null }, 'dinein', 4.5],
    ['the takeaway price for a blank', { price_dinein: '' as never }, 'dinein', 4.5],
    ['a price that is stored as text', { price_dinein: '5.5' as never }, 'dinein', 5.5],
    ['the takeaway price for a negative one', { price_delivery: -1 }, 'delivery', 4.5],
  ])('costs %s', (_, item, type, price) => expect(priceFor(menuItem(item), type)).toBe(price));

  const takeawayOnly = { price_pickup: 8, discount_ordertype: { takeaway: true, dinein: false } };
  it.each<[...Case<number>, categoryRate?: number]>([
    ['a percentage', { ...takeawayOnly, discountrate: 10 }, 'pickup', 7.2],
    ['dollars', { ...takeawayOnly, discountrate: 2, discounttype: '$' }, 'pickup', 6],
    ['nothing for an order type that is not ticked', { ...takeawayOnly, discountrate: 10 }, 'dinein', 8],
    ['nothing when no order type is named', { discountrate: 10 }, 'pickup', 4.5],
    ['its own when that is larger', { ...takeawayOnly, discountrate: 2, discounttype: '$' }, 'pickup', 6, 20],
    ["its category's when that is larger", { ...takeawayOnly, discountrate: 10 }, 'pickup', 6.4, 20],
    ["its category's where its own does not hold", { ...takeawayOnly, discountrate: 50 }, 'dinein', 6.4, 20],
    ['parts of a cent too', {}, 'pickup', 3.825, 15],
    ['never more than its price', {}, 'pickup', 0, 120],
  ])('takes off %s', (_, item, type, price, categoryRate = 0) => expect(finalPrice(menuItem(item), type, categoryRate)).toBe(price));

  it('credits a tie to the category, and nothing to a closed window', () => {
    expect(bestDiscount(8, { rate: 2, type: '$' }, 25)).toEqual({ rate: 25, type: '%', target: 'category' });
    expect(bestDiscount(8, undefined, 0)).toBeUndefined();
  });

  it.each<Case<boolean>>([
    ['a price of 0', { requirePrice: true, price_dinein: 0 }, 'dinein', true],
    ['no price of its own, although it has a takeaway price', { requirePrice: true, price_dinein: undefined }, 'dinein', true],
    ["another order type's price of 0", { requirePrice: true, price_dinein: 0 }, 'pickup', false],
    ['a free item', { price_pickup: 0 }, 'pickup', false],
  ])('is or is not priced at the counter with %s', (_, item, type, missing) => expect(isPriceMissing(menuItem(item), type)).toBe(missing));

  it.each<Case<string>>([
    ['no status and no service types', { menustatus: undefined }, 'delivery', 'orderable'],
    ['a sold-out text left from before', { soldout: 'Sold Out' }, 'pickup', 'orderable'],
    ['off sale with a text', { menustatus: false, soldout: 'Sold Out' }, 'pickup', 'soldout'],
    ['off sale without a text', { menustatus: false, soldout: '' }, 'pickup', 'hidden'],
    ['the order type switched off', { serviceType: { takeaway: false } }, 'pickup', 'hidden'],
    ['another order type switched off', { serviceType: { takeaway: false } }, 'dinein', 'orderable'],
  ])('shows by %s', (_, item, type, shown) => expect(availability(menuItem(item), type)).toBe(shown));

  it('gets cheaper from the quantity on', () => {
    const item = menuItem({ pricediffbyquantity: { quantity: 3, pickupprice: 4, deliveryprice: 4.2 } });
    expect([quantityPrice(item, 'pickup', 2), quantityPrice(item, 'dinein', 3), quantityPrice(item, 'delivery', 9)]).toEqual([
      undefined,
      4,
      4.2,
    ]);
  });

  it("is priced by the shop's plate of today, not by its own older copy", () => {
    const plate = { key: 'a', name: 'Red', color: 'red', price: 4 };
    expect(plateOf({ selectedPlate: plate, selectedPlateIdx: 0 }, [{ ...plate, price: 5 }])?.price).toBe(5);
    expect(plateOf({ selectedPlate: plate, selectedPlateIdx: null }, [plate])).toBeUndefined();
    expect(plateOf({ selectedPlate: plate, selectedPlateIdx: -1 }, [plate])).toBeUndefined();
  });
});

describe('an option', () => {
  it.each([
    [{ addtionalcost: 1.5, addtionalcost_dinein: 2 }, 'dinein', 2],
    [{ addtionalcost: 1.5, addtionalcost_dinein: 0 }, 'dinein', 1.5],
    [{ addtionalcost: 1.5, addtionalcost_deliver: -1, addtionalcost_dinein: 2 }, 'delivery', -1],
    [{ addtionalcost: 0, addtionalcost_deliver: 1, addtionalcost_dinein: 2 }, 'pickup', 0],
    [{}, 'delivery', 0],
  ] as const)('with %j costs for %s %d', (choice, type, cost) => expect(choiceCost(choice, type)).toBe(cost));

  it('by day applies on its checked days only', () => {
    const set: OptionSet = { type: 'daily', items: [], days: dayNames.map(name => ({ name, checked: name === 'Wed' })) };
    expect([2, 3].map(weekday => dailyOptionName(set, weekday))).toEqual([undefined, 'Wed']);
  });
});
