import {
  type AmountUnit,
  type CommonOption,
  deepCopy,
  type MenuItem,
  type OptionChoice,
  type OptionSet,
  type OrderType,
  type PlateItem,
  type Renamed,
  type ServiceType,
} from '#records';

export interface DraftChoice extends OptionChoice {
  qty?: number;
}

export interface DraftSet extends OptionSet {
  items: DraftChoice[];
  /** Its advanced panel is open. */
  toggleAdvanced?: boolean;
  connectOn?: boolean;
}

/** While `lockordering` is set the sets cannot be moved. It is never stored. */
export type DraftSets = DraftSet[] & { lockordering?: boolean };

/** An item while it is edited. The `previous_` prices are the last that were accepted. */
export interface DraftItem extends Omit<MenuItem, 'price_pickup' | 'options'>, Partial<Record<`previous_${OrderType}`, number | null>> {
  id?: string;
  namelower?: string;
  price_pickup?: number | null;
  options?: DraftSets | null;
}

/** Kept apart from the item until it is saved. */
export interface DraftDiscount {
  /** Null while its field is empty. */
  discountrate: number | null;
  discounttype: AmountUnit;
  discount_ordertype: Record<ServiceType, boolean>;
  discountmsg: string;
}

interface ShopLists {
  plateitem?: boolean;
  plateitemList?: PlateItem[];
  commonOptions?: CommonOption[];
}

export const ORDER_TYPES = ['pickup', 'delivery', 'dinein'] as const satisfies OrderType[];

const everyService = () => ({ takeaway: true, delivery: true, dinein: true });

export const hasPlate = (item: DraftItem) => !!item.selectedPlate && (item.selectedPlateIdx ?? -1) > -1;

export function newItem({ plateitem, plateitemList }: ShopLists): DraftItem {
  const plate = plateitem ? plateitemList?.[0] : undefined;
  return {
    name: '',
    category: '',
    menustatus: true,
    img: null,
    imgthumb: null,
    serviceType: everyService(),
    ...(plate && { selectedPlate: plate, selectedPlateIdx: 0 }),
  };
}

/** What option sets and choices were called when their editing began. */
export const openedNames = new WeakMap<Renamed, string>();

/** Spells out what a stored item leaves unsaid, and brings its copies of the shop's lists up to date. */
export function prepareDraft(item: DraftItem, shop: ShopLists): DraftItem {
  const offered = (service: ServiceType) => item.serviceType?.[service] ?? true;
  item.serviceType = { takeaway: offered('takeaway'), delivery: offered('delivery'), dinein: offered('dinein') };
  item.menustatus ??= true;
  item.category ??= '';
  for (const set of item.options ?? []) {
    for (const choice of (set.items ??= [])) choice.name ??= '';
    for (const named of [set, ...set.items]) openedNames.set(named, named.name ?? '');
  }
  acceptPrices(item);

  const own = item.commonOptions;
  if (own?.length) {
    const listed = shop.commonOptions?.length ? shop.commonOptions : own;
    item.commonOptions = listed.map(option => ({ ...option, active: own.some(({ randomkey }) => randomkey === option.randomkey) }));
  }

  const plateAt = shop.plateitemList?.findIndex(plate => plate.key && plate.key === item.selectedPlate?.key) ?? -1;
  if (hasPlate(item) && plateAt >= 0) Object.assign(item, { selectedPlate: shop.plateitemList?.[plateAt], selectedPlateIdx: plateAt });
  return item;
}

export function discountOf(item: Partial<DraftItem> = {}): DraftDiscount {
  const ticked = item.discount_ordertype ?? everyService();
  return {
    discountrate: item.discountrate || 0,
    discounttype: item.discounttype || '%',
    discount_ordertype: { takeaway: !!ticked.takeaway, delivery: !!ticked.delivery, dinein: !!ticked.dinein },
    discountmsg: item.discountmsg ?? '',
  };
}

export function acceptPrices(item: DraftItem) {
  for (const type of ORDER_TYPES) item[`previous_${type}`] = item[`price_${type}`];
}

/** Takes off what only the editor reads. */
export function dropEditorMarks(item: DraftItem) {
  delete item.namelower;
  for (const type of ORDER_TYPES) delete item[`previous_${type}`];
}

/** Makes `item` equal to `snapshot` without replacing the object, which the opener lists. */
export function putBack(item: DraftItem, snapshot: DraftItem) {
  for (const field of Object.keys(item)) if (!(field in snapshot)) delete item[field as keyof DraftItem];
  Object.assign(item, deepCopy(snapshot));
}
