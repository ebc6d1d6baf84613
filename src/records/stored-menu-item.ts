import { deepCopy } from './copy';
import type { MenuItem } from './menu-item';
import type { OptionSet } from './menu-option';

/** What screens hang on an item while they show it: its id, its category's settings, its prices of the moment. */
const itemMarks = [
  'id',
  'slug',
  'limit',
  'happyhour',
  'visible',
  'groupCate',
  'nodiscount',
  'nosurcharge',
  'desc',
  'descToggle',
  'alert',
  'isLimittimeNow',
  'discountrate_fromCat',
  'discountTarget',
  'finalPrice_takeaway',
  'finalPrice_delivery',
  'finalPrice_dinein',
];
const setMarks = ['hide', 'connectOn', 'connectOnBlock', 'connectOnForce', 'selectedname', 'selectedcount', 'tappedLast', 'toggleAdvanced'];
const choiceMarks = ['selected', 'qty', 'total', 'agreedCost'];

function without<Fields extends object>(record: Fields, marks: string[]): Fields {
  return Object.fromEntries(Object.entries(record).filter(([name]) => !marks.includes(name))) as Fields;
}

/** A copy of option sets without the marks that screens put on them. */
export const storedOptions = (sets: readonly OptionSet[]): OptionSet[] => withoutMarks(deepCopy(sets));

const withoutMarks = (sets: readonly OptionSet[]): OptionSet[] =>
  sets.map(set => ({
    ...without(set, setMarks),
    items: (set.items ?? []).map(choice => ({
      ...without(choice, choiceMarks),
      ...(choice.options && { options: withoutMarks(choice.options) }),
    })),
  }));

/** A copy of an item that a screen holds, fit to be stored. Fields unknown to this version of the app are kept. */
export function storedMenuItem(item: MenuItem): MenuItem {
  return { ...deepCopy(without(item, itemMarks)), ...(item.options && { options: storedOptions(item.options) }) };
}
