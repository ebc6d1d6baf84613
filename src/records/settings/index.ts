/*
 * Fills in the settings that a shop record lacks, and shows a shop as it would be with edits
 * applied. Stored values win over defaults unless they are null. Neither path alters the shop it
 * is given; nested values that stay the same are shared with it.
 */
import type { Changes } from '../changes';
import { categoriesOf, printsDocketsAutomatically, type Shop, ShopStatus } from '../shop';

const switchDefaults = {
  deliverable: true,
  takeawayable: true,
  dineinable: true,
  shopPayable: true,
  servoraCheckin: true,
  appPayable: false,
  dineinOnlyInShop: false,
  takeawayMessageDisplay: false,
  KDS: false,
  plateitem: false,
  showdirectcheckout: false,
  showcashdrawer: false,
  lockCashdrawer: false,
  lockClearRemoveBill: false,
  hidePrintButton: false,
  pickupboard_adjustsize: false,
  pickupboard_displayname: false,
};

/** `stored`, with `defaults` for what is absent or null in it. */
function filled<Stored extends object, Key extends keyof Stored>(stored: Stored | null | undefined, defaults: Pick<Stored, Key>) {
  // The loose comparison drops null and undefined alike, so neither can overwrite a default in the
  // spread below. With { surcharge: null, KDS: false } surcharge becomes 0 and KDS stays false.
  const present = Object.entries(stored ?? {}).filter(([, value]) => value != null);
  return { ...defaults, ...Object.fromEntries(present) } as Stored & { [Filled in Key]-?: NonNullable<Stored[Filled]> };
}

/** A shop in which every setting that is absent or null has the value that this stands for. */
export function withDefaults(shop: Shop) {
  // Filling goes one level deep: a stored pickupboard_ordertype of { dinein: true } gains no other
  // keys. POS_options and addorder_option are filled separately, after the spread, so that the
  // results replace the stored maps.
  return {
    ...filled(shop, {
      ...switchDefaults,
      status: ShopStatus.pending,
      resettime: 0,
      surcharge: 0,
      abn: '',
      checkinlink: '',
      takeawayMessage: '',
      dineinOnlyInShopMsg: '',
      skipStatusCategory: '',
      pickupboard_message: '',
      pickupboard_ordertype: { dinein: true, takeaway: true, delivery: true },
      pickupboard_orderstate: { preparing: true, ready: true, message: true },
      printer_setting: [],
      plateitemList: [],
      franchiseList: [],
      gridSet: [],
      KDS_options: {},
      HS_options: {},
      cart_option: {},
      customer_options: {},
      shop_options: {},
      clienttablet_options: {},
    }),
    printer_autokitchen: printsDocketsAutomatically(shop),
    newOrderedCate: categoriesOf(shop),
    POS_options: filled(shop.POS_options, { cashpad: 'cashselect', tempbilllocation: 'device', displayProcess: 2 }),
    addorder_option: filled(shop.addorder_option, { notetag: [], commonOptions: [], hideprice_optionmenu: !!shop.addorder_option }),
  };
}

export type ShopSettings = ReturnType<typeof withDefaults>;

/** The shop as it will be once these plain values are stored under their dotted paths. */
export function withChanges(shop: Shop, changes: Changes<Shop>): Shop {
  // Each change builds on the one before, so a later path that overlaps an earlier one wins.
  return Object.entries(changes).reduce((changed, [path, value]) => withValue(changed, path.split('.'), value), shop);
}

/**
 * Copies only the maps along the path. A map that is absent or null on the way starts out empty,
 * as spreading it adds nothing.
 */
function withValue(map: object | null | undefined, [key, ...deeper]: string[], value: unknown): object {
  const inner = (map as Record<string, object> | undefined)?.[key];
  return { ...map, [key]: deeper.length ? withValue(inner, deeper, value) : value };
}
