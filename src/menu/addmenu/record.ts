import {
  type CommonOption,
  isEqual,
  isOrWas,
  type MenuItem,
  mergedCopies,
  mergedRecord,
  type OptionSet,
  type Renamed,
  renamedFrom,
  roundToCent,
  serviceTypeOf,
  slugOf,
  storedOptions,
} from '#records';
import { type DraftDiscount, type DraftItem, type DraftSet, hasPlate, openedNames, ORDER_TYPES } from './draft';
import { settleSet } from './options/set-rules';

type Field = keyof MenuItem;

/** These stay as they are stored: other screens write them, or none does. `lastUpdated` is added as the item is written. */
type NotEdited = 'menuorder' | 'optionsByPax' | 'skipitemprocess' | 'cartNoticeText' | 'lastUpdated';

/** Names every other field of an item, so that a new one does not compile until it says here how it is saved, or stands above. */
type EditedFields = { [Name in Exclude<Field, NotEdited>]: MenuItem[Name] };

export const isPrice = (price: number | null | undefined): price is number => price != null && price >= 0;

/** An amount off must leave something of each price that it applies to. */
export function leavesNoPrice(item: DraftItem, { discountrate, discounttype, discount_ordertype }: DraftDiscount): boolean {
  if (!discountrate || discounttype !== '$') return false;
  return ORDER_TYPES.some(type => discount_ordertype[serviceTypeOf(type)] && (item[`price_${type}`] ?? 0) <= discountrate);
}

export const isComplete = (item: DraftItem, discount: DraftDiscount) =>
  !!item.name && !!item.category && (hasPlate(item) || (isPrice(item.price_pickup) && !leavesNoPrice(item, discount)));

/** Every field that the editor handles, as it is stored. Whatever else screens have hung on the item stays out. */
export function itemRecord(item: DraftItem, discount: DraftDiscount): MenuItem {
  const fields: EditedFields = {
    name: item.name,
    name_kitchen: item.name_kitchen || null,
    shortinfo: item.shortinfo || null,
    mustReadDesc: !!item.mustReadDesc,
    category: item.category,
    category_slug: slugOf(item.category),
    exp_print: item.exp_print || null,
    exp_kds: item.exp_kds || null,
    assign_printer: item.assign_printer || null,
    menustatus: item.menustatus,
    serviceType: item.serviceType,
    pricediffbyquantity: item.pricediffbyquantity ?? null,
    discountrate: discount.discountrate || 0,
    discounttype: discount.discounttype,
    discount_ordertype: discount.discount_ordertype,
    discountmsg: discount.discountmsg,
    commonOptions: (item.commonOptions ?? []).filter(option => option.active),
    ...(hasPlate(item) ? soldByPlate(item) : soldByPrice(item)),
    ...pictures(item),

    // Written only once they have a value; false and 0 are values.
    soldout: item.menustatus ? undefined : (item.soldout ?? undefined),
    gstfree: item.gstfree ?? undefined,
    mustHallScreen: item.mustHallScreen ?? undefined,
    hallprepare: item.hallprepare ?? undefined,
    hallpreparetext: item.hallpreparetext ?? undefined,
    minimumOrder: item.minimumOrder ?? undefined,
    requireSpecificOrder: item.requireSpecificOrder ?? undefined,
    newmark: item.newmark ?? undefined,
    recommend: item.recommend ?? undefined,
    thumbsup: item.thumbsup ?? undefined,
    bestmenu: item.bestmenu ?? undefined,
    popular: item.popular ?? undefined,
    vegetarian: item.vegetarian ?? undefined,
    vegan: item.vegan ?? undefined,
    glutenfree: item.glutenfree ?? undefined,
    spicylevel: item.spicylevel ?? undefined,
    featuredOrderType: item.featuredOrderType ?? undefined,
  };
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as unknown as MenuItem;
}

/** Copies with every cost filled in, and with the names that were changed. An open advanced panel is the one mark that is stored. */
export function optionsRecord(sets: readonly DraftSet[]): DraftSet[] {
  return storedOptions(sets).map((set, at) => ({
    ...settleSet(set),
    ...namesBefore(sets[at]),
    items: set.items.map((choice, position) => ({ ...choice, ...namesBefore(sets[at].items[position]) })),
    ...(sets[at].toggleAdvanced && { toggleAdvanced: true }),
  }));
}

const namesBefore = (edited: Renamed) => renamedFrom({ ...edited, name: openedNames.get(edited) }, edited.name);

function soldByPlate({ selectedPlate, selectedPlateIdx }: DraftItem) {
  return { price_pickup: 0, price_delivery: 0, price_dinein: 0, requirePrice: false, options: [], selectedPlate, selectedPlateIdx };
}

function soldByPrice(item: DraftItem) {
  const takeaway = roundToCent(item.price_pickup ?? 0);
  const orTakeaway = (price?: number | null) => (isPrice(price) ? roundToCent(price) : takeaway);
  const prices = { price_pickup: takeaway, price_delivery: orTakeaway(item.price_delivery), price_dinein: orTakeaway(item.price_dinein) };
  return {
    ...prices,
    requirePrice: !!item.requirePrice && Object.values(prices).includes(0),
    options: item.options?.length ? optionsRecord(item.options) : null,
    selectedPlate: null,
    selectedPlateIdx: null,
  };
}

function pictures({ img = null, imgthumb = null, imglist, imgthumblist }: DraftItem) {
  if (imglist?.length && imgthumblist?.length) return { img, imgthumb, imglist, imgthumblist };
  return { img, imgthumb, imglist: imglist ? null : undefined, imgthumblist: imgthumblist ? null : undefined };
}

/**
 * An item's record, less the fields that were not edited here and have been changed elsewhere: the menu on a tablet may be
 * hours old. When the item cannot be read again, there is no `stored`, and only what was edited is safe to write.
 */
export function withoutOvertaken(record: MenuItem, edited: Field[], snapshot: DraftItem, stored?: MenuItem): Partial<MenuItem> {
  const opened: Partial<Record<Field, unknown>> = snapshot;
  const isSafe = (field: Field) => edited.includes(field) || (stored && isEqual(stored[field], opened[field]));
  return Object.fromEntries(Object.entries(record).filter(([field]) => isSafe(field as Field)));
}

/** The options of an item that another device has stored meanwhile, with what was edited here. All three are as a save stores them. */
export function mergedOptions(edited: MenuItem, opened: MenuItem, stored: MenuItem): Pick<MenuItem, 'options' | 'commonOptions'> {
  const listsOf = (list: 'options' | 'commonOptions') => [edited, opened, stored].map(item => item[list] ?? []);
  const [sets, setsBefore, setsNow] = listsOf('options') as OptionSet[][];
  const [common, commonBefore, commonNow] = listsOf('commonOptions') as CommonOption[][];
  const options = mergedCopies(sets, setsBefore, setsNow, isSameSet, mergedSet);
  return {
    options: edited.options || options.length ? options : null,
    commonOptions: mergedCopies(common, commonBefore, commonNow, (one, other) => one.randomkey === other.randomkey),
  };
}

const wasNamed = (one: Renamed, other: Renamed) => isOrWas(one, other.name) || isOrWas(other, one.name);
const isSameSet = (one: OptionSet, other: OptionSet) =>
  one.randomkey && other.randomkey ? one.randomkey === other.randomkey : wasNamed(one, other);

const mergedSet = (set: OptionSet, before: OptionSet, now: OptionSet): OptionSet => ({
  ...mergedRecord(set, before, now),
  items: mergedCopies(set.items, before.items, now.items, wasNamed),
});
