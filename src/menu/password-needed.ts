import {
  categoriesOf,
  choiceCost,
  finalPrice,
  type MenuCategory,
  type MenuItem,
  namesPayee,
  type OptionChoice,
  type OptionCosts,
  priceFor,
  type Shop,
  slugOf,
  windowOf,
  windowsOf,
} from '#records';
import { type DraftSet, ORDER_TYPES } from './addmenu/draft';

/**
 * What neither lowers what guests pay nor changes what the kitchen makes for it. Any other field of a dish, its options and its
 * category may do so, also one that they get later. Where cancelling is locked, a waiter changes it only with the password: what is
 * cheap for a minute, or another dish for the kitchen, he has sold for less than its guests paid, and no list of discounts tells.
 */
const HARMLESS = new Set<string>([
  ...(['img', 'imgthumb', 'imglist', 'imgthumblist', 'mustReadDesc', 'menustatus', 'serviceType', 'featuredOrderType'] as const),
  ...(['newmark', 'recommend', 'thumbsup', 'bestmenu', 'popular', 'vegetarian', 'vegan', 'glutenfree', 'spicylevel', 'attrLabel'] as const),
  ...(['exp_print', 'exp_kds', 'assign_printer', 'mustHallScreen', 'hallprepare'] as const),
  ...(['default', 'inclusiveprice', 'priority', 'toggleAdvanced'] as const),
  ...(['slug', 'formerly', 'visible', 'groupCate', 'alert'] as const),
  // What comes of these is compared: the dish's prices, and its category's happy hour.
  ...(['price_pickup', 'price_delivery', 'price_dinein', 'discountrate', 'discounttype', 'discount_ordertype'] as const),
  ...(['selectedPlate', 'selectedPlateIdx', 'category_slug', 'limit', 'happyhour'] as const),
] satisfies (keyof MenuItem | keyof DraftSet | keyof OptionChoice | keyof MenuCategory)[]);

/** They may rise. */
const AMOUNTS = new Set(['addtionalcost', 'addtionalcost_deliver', 'addtionalcost_dinein', 'pickupprice', 'deliveryprice', 'percentLeft']);

/** Harmless too, unless they name a payee. */
const TEXTS = new Set([
  'shortinfo',
  'soldout',
  'discountmsg',
  'category',
  'heading',
  'desc',
  'title',
  'message',
  'confirm',
  'disagree',
  'agree',
]);

/** Descriptions may be formatted. What is left of their markup could hide a payee here. */
const FORMATTING = /<\/?(b|i|u|em|strong|small|br|p|ul|ol|li)\s*\/?>/gi;
const MARKUP = /<[a-z/!?]|&(#|\w+;)/i;

type Fields = Record<string, unknown>;

/** A cost of 0 for an order type means the takeaway cost: a small one in its place takes something off. */
const withCosts = (record: Fields & OptionCosts): Fields => ({
  ...record,
  addtionalcost_deliver: choiceCost(record, 'delivery'),
  addtionalcost_dinein: choiceCost(record, 'dinein'),
});

/** Without blanks around it, which a save takes off. What is empty or false is as good as absent. */
const plain = (value: unknown) => (typeof value === 'string' ? value.trim() : value) || null;

function needsPassword(record: object | null | undefined, before: object | null | undefined, shop: Shop): boolean {
  const [now, then] = [record, before].map(fields => withCosts({ ...fields }));
  return Object.keys({ ...now, ...then }).some(field => {
    const [value, old] = [now[field], then[field]];
    if (HARMLESS.has(field)) return false;
    if (TEXTS.has(field)) {
      const words = String(value).replace(FORMATTING, '');
      return value !== old && (namesPayee(words, shop) || MARKUP.test(words));
    }
    if (AMOUNTS.has(field)) return (Number(value) || 0) < (Number(old) || 0);
    if (typeof (value || old) === 'object') return needsPassword(value as object, old as object, shop);
    return plain(value) !== plain(old);
  });
}

/** With the dish's own discount, and without it: a happy hour takes its percentage off that. */
const pricesOf = (item: MenuItem) =>
  ORDER_TYPES.flatMap(type => [priceFor(item, type), finalPrice(item, type)]).map(price => price + (item.selectedPlate?.price ?? 0));

export function dishNeedsPassword(item: MenuItem, before: MenuItem, shop: Shop): boolean {
  const [category, categoryBefore] = [item, before].map(dish =>
    categoriesOf(shop).find(({ name }) => slugOf(name) === slugOf(dish.category)),
  );
  const pricesBefore = pricesOf(before);
  return (
    needsPassword(item, before, shop) ||
    pricesOf(item).some((price, at) => price < pricesBefore[at]) ||
    categoryNeedsPassword(category, categoryBefore, shop)
  );
}

type Windows = Parameters<typeof windowsOf>[0];

function happyHourOf(category: MenuCategory | undefined, shop: Windows) {
  const window = windowOf(category, windowsOf(shop));
  return window?.rate ? { day: window.day, text: window.text, percentLeft: 100 - window.rate } : undefined;
}

/** With the words of its alert. Its name is only a heading: its dishes follow. */
const termsOf = (category?: MenuCategory) => ({ ...category, ...category?.alert, name: '', heading: category?.name, type: '' });

export function categoryNeedsPassword(
  category: MenuCategory | undefined,
  before: MenuCategory | undefined,
  shop: Shop,
  shopBefore: Windows = shop,
): boolean {
  const happyHour = happyHourOf(category, shop);
  return (
    needsPassword(termsOf(category), termsOf(before), shop) ||
    (!!happyHour && needsPassword(happyHour, happyHourOf(before, shopBefore), shop))
  );
}
