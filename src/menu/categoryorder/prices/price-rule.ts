import { type AmountUnit, type MenuItem, type OptionSet, type ServiceType, roundToCent } from '#records';

export type Sign = '+' | '-';

export interface PriceChange {
  target: ServiceType;
  amount: number;
  unit: AmountUnit;
  sign: Sign;
}

const fieldsOf = {
  takeaway: { price: 'price_pickup', cost: 'addtionalcost' },
  delivery: { price: 'price_delivery', cost: 'addtionalcost_deliver' },
  dinein: { price: 'price_dinein', cost: 'addtionalcost_dinein' },
} as const;

/** The number that a text begins with; 0 for an empty text, nothing for any other. */
export function amountIn(text: string): number | undefined {
  const amount = text.trim() ? parseFloat(text) : 0;
  return Number.isFinite(amount) ? amount : undefined;
}

function changed(base: number, { amount, unit, sign }: PriceChange): number {
  const step = unit === '%' ? (base * amount) / 100 : amount;
  return sign === '+' ? base + step : base - step;
}

/** The one price field to write. An item without a takeaway price has none, except that a delivery percentage of it is 0. */
export function newPrice(item: Pick<MenuItem, 'price_pickup'>, change: PriceChange): Partial<MenuItem> | undefined {
  const base = amountIn(String(item.price_pickup)) ?? (change.target === 'delivery' && change.unit === '%' ? 0 : undefined);
  return base === undefined ? undefined : { [fieldsOf[change.target].price]: roundToCent(changed(base, change)) };
}

/** Every choice's cost for the target, from its takeaway cost. Costs are not rounded. */
export function newOptions(sets: readonly OptionSet[], change: PriceChange): OptionSet[] {
  return sets.map(set => ({
    ...set,
    items: (set.items ?? []).map(choice => {
      const addtionalcost = Number(choice.addtionalcost) || 0;
      return { ...choice, addtionalcost, [fieldsOf[change.target].cost]: changed(addtionalcost, change) };
    }),
  }));
}
