import type { ImageRef, Pictured } from './image';
import type { CommonOption, MenuLabel, OptionSet, PaxOption } from './menu-option';
import { type ByServiceType, type OrderType, serviceTypeOf } from './order-type';
import { collectionPath, docIn } from './paths';
import type { Query } from './query';
import type { Stamp } from './stamp';
import type { StoredRole } from './user';

/** `list/{shopkey}/menu/{id}`. Money is dollars. */
export interface MenuItem extends Pictured, Partial<Record<MenuLabel | 'thumbsup', boolean>> {
  name: string;
  /** Stands for `name` on dockets and kitchen displays. */
  name_kitchen?: string | null;
  /** The description. */
  shortinfo?: string | null;
  mustReadDesc?: boolean;
  category: string;
  category_slug?: string;

  /** The takeaway price, which is also the base price. */
  price_pickup: number;
  price_delivery?: number | null;
  price_dinein?: number | null;
  /** A price of 0 is settled at the counter; customers cannot order the item themselves. */
  requirePrice?: boolean;
  /** Unit prices from a quantity on, in shops that are markets. */
  pricediffbyquantity?: { quantity: number; pickupprice: number; deliveryprice: number } | null;
  discountrate?: number;
  discounttype?: AmountUnit;
  discount_ordertype?: ByServiceType;
  /** Shown after the rate, in place of "Off". */
  discountmsg?: string;
  gstfree?: boolean;
  /** The plate the item is sold by, and its position in the shop's `plateitemList` (-1 or null without one). */
  selectedPlate?: PlateItem | null;
  selectedPlateIdx?: number | null;

  /** False takes the item off sale. */
  menustatus?: boolean;
  /** What customers read while the item is off sale; without a text it is hidden. */
  soldout?: string | null;
  /** An absent key means offered. */
  serviceType?: ByServiceType;
  /** An absent key means not featured. */
  featuredOrderType?: ByServiceType;
  /** 0 to 5. */
  spicylevel?: number;
  /** Position in the order that staff arranged. */
  menuorder?: number;

  options?: OptionSet[] | null;
  commonOptions?: CommonOption[];
  optionsByPax?: PaxOption[];

  /** All pictures, the featured `img` first; the thumbnails in the same order. */
  imglist?: ImageRef[] | null;
  imgthumblist?: ImageRef[] | null;

  /** True keeps its lines on the hall screen whatever the category says; "priority" lists them first. */
  mustHallScreen?: 'priority' | boolean;
  /** On the hall screen's preparation list, under `hallpreparetext` if there is one. */
  hallprepare?: boolean;
  hallpreparetext?: string | null;
  skipitemprocess?: boolean;
  /** Comma list of the printers that skip the item. */
  exp_print?: string | null;
  /** Comma list of the kitchen stations that skip the item. */
  exp_kds?: string | null;
  /** Comma list of printers; kept, but no job is routed by it. */
  assign_printer?: string | null;

  /** Counts towards the shop's minimum order. */
  minimumOrder?: boolean;
  /** Comma list of categories, of which the table must order one as well. */
  requireSpecificOrder?: string | null;
  /** Shown once at checkout. */
  cartNoticeText?: string | null;

  lastUpdated?: { name: string; uid: string | null; role: StoredRole | null; servertime: Stamp };
}

export const menuPath = (shopkey: string) => collectionPath<MenuItem>('list', shopkey, 'menu');
export const menuOf = (shopkey: string): Query<MenuItem> => ({ collection: menuPath(shopkey), orderBy: ['price_pickup', 'name'] });
export const menuItemPath = (shopkey: string, id: string) => docIn(menuPath(shopkey), id);

/** Whether a rate is a percentage or dollars. */
export type AmountUnit = '%' | '$';

/** An element of the shop's `plateitemList`: a kind of plate with one price for all that is served on it. */
export interface PlateItem {
  key: string;
  name: string;
  price: number;
  color: string;
  /** The plate counter shows the name beside the colour. */
  showname?: boolean;
  /** On a bill: how many were counted. In a shop's older list: a number that is written on the plate. */
  count?: number;
}

/** What customers see of an item. The shop's own people see every item. */
export function availability(item: MenuItem, type?: OrderType): 'orderable' | 'soldout' | 'hidden' {
  if (type && item.serviceType?.[serviceTypeOf(type)] === false) return 'hidden';
  if (item.menustatus ?? true) return 'orderable';
  return item.soldout ? 'soldout' : 'hidden';
}
