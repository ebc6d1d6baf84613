import type { Pictured } from './image';
import type { OrderType } from './order-type';
import type { Renamed } from './renamed';
import type { DayName } from './time-text';

/** Dollars added to the item's price; negative takes off. A delivery or dine-in cost of 0 means the takeaway cost. */
export interface OptionCosts {
  addtionalcost?: number;
  addtionalcost_deliver?: number;
  addtionalcost_dinein?: number;
}

/** An element of a menu item's `options`. Its own costs count only when it is a "daily" set. */
export interface OptionSet extends OptionCosts, Renamed {
  /** Identifies the set within its item. */
  randomkey?: string;
  /** Without one the set is shown as "Option " and its position. */
  name?: string;
  /** A "daily" set adds itself on the checked `days` and offers no choice. */
  type?: 'daily';
  items: OptionChoice[];
  /** From 2: up to that many choices. Otherwise exactly one is taken. */
  multiselect?: number | null;
  /** Staff see each choice's price with the item's price included. */
  inclusiveprice?: boolean | null;
  /** Of several picked choices only the dearest is charged. */
  atmaxprice?: boolean | null;
  requireSelection?: boolean | null;
  /** The choices may carry a `printCategory`. */
  printSeparate?: boolean;
  /** The parent set's key: this set shows only while a choice names it in `connectTrigger`. */
  parentkey?: string | null;
  /** The choices may carry `duplicatable`. */
  toggleDuplicatable?: boolean;
  /** The choices are other items of the shop. */
  existingmenu?: boolean;
  /** Seven entries, Sunday first. */
  days?: { name: DayName; checked: boolean }[];
  /** Older records only; connects nothing. */
  childkey?: string;
  /** What is picked here is listed first on the hall screen. */
  priority?: boolean | null;
}

export type MenuLabel = 'newmark' | 'recommend' | 'bestmenu' | 'popular' | 'vegetarian' | 'vegan' | 'glutenfree';
export type ChoiceLabel = MenuLabel | { name: 'spicylevel'; level: number };

export interface OptionChoice extends OptionCosts, Renamed {
  name: string;
  /** True on the first choice of a single selection. */
  default?: boolean;
  soldout?: boolean;
  /** The choice becomes an order line of its own under this category. */
  printCategory?: string | null;
  /** Comma list of the printers that skip the choice's own line. */
  exp_print?: string | null;
  /** Comma list of the kitchen stations that skip the choice's own line. */
  exp_kds?: string | null;
  /** Key of the set shown while this choice is picked. True, in older records, connects nothing. */
  connectTrigger?: string | boolean | null;
  attrLabel?: ChoiceLabel[];
  /** From 2: how many of this choice one item may have. */
  duplicatable?: number;
  /** In an `existingmenu` set: the item that this choice stands for, and a copy of its option sets. */
  menukey?: string;
  options?: OptionSet[] | null;
}

/** A free "No onion" kind of option that the shop keeps once and items refer to. */
export interface CommonOption extends Pictured {
  randomkey: string;
  name: string;
  /** What the order line says; empty means "No " and the name. */
  printtext?: string;
  /** True on an item's copy. */
  active?: boolean;
}

/** A surcharge that depends on how many guests sit at the table. */
export interface PaxOption {
  /** The guest counts it applies to. */
  paxArr: number[];
  price?: number;
  title?: string;
  name?: string;
}

/** A filled slot of the shop's `globalOptions`, which staff add to any line. */
export interface CustomOption {
  title: 'Custom';
  name: string;
  /** Dollars as typed; negative is a discount. */
  price: string | number;
  quickoption: true;
}

/** What a choice, or a daily set, adds for an order type. */
export function choiceCost(costs: OptionCosts, type: OrderType): number {
  const own = { pickup: 0, delivery: costs.addtionalcost_deliver, dinein: costs.addtionalcost_dinein }[type];
  return Number(own) || Number(costs.addtionalcost) || 0;
}

export const isMultipleChoice = (set: OptionSet) => (set.multiselect ?? 0) > 1;

export const optionSetTitle = (set: OptionSet, index: number) => set.name || `Option ${index + 1}`;

/** The day's name when a daily set applies on that weekday (0 is Sunday). */
export function dailyOptionName(set: OptionSet, weekday: number): DayName | undefined {
  const day = set.type === 'daily' ? set.days?.[weekday] : undefined;
  return day?.checked ? day.name : undefined;
}

/** What an order line says when the common option is picked. */
export const commonOptionText = (option: CommonOption) => option.printtext || `No ${option.name}`;
