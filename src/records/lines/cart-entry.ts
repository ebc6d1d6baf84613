import type { CartEntry } from '../cart';
import { categoriesOf, type Shop } from '../shop';

/** The shop that a line is ordered from. */
export interface CartShop {
  shopkey: string;
  shopname?: string | null;
  shopdata: Shop;
  /** Stands for the shop's own setting. */
  KDS?: boolean;
}

/** An empty cart with the shop's settings of this moment. */
export function cartEntryOf({ shopkey, shopname, shopdata: shop, KDS }: CartShop): CartEntry {
  return {
    shopkey,
    shopname: shopname ?? shop.name ?? null,
    appPayable: shop.appPayable === true,
    shopPayable: shop.shopPayable === true,
    deliverable: shop.deliverable ?? null,
    takeawayable: shop.takeawayable ?? null,
    dineinable: shop.dineinable ?? null,
    item: [],
    shopcatelist: categoriesOf(shop).length ? categoriesOf(shop) : null,
    surcharge: Math.max(Number(shop.surcharge) || 0, 0),
    KDS: KDS || shop.KDS || false,
    useshortno: !!shop.addorder_option?.useshortno,
    market: shop.businesstype === 'market',
    printer_autokitchen: shop.printer_autokitchen || false,
    cart_option: shop.cart_option ?? null,
    customer_options: shop.customer_options ?? null,
    setTableorderPassword: shop.setTableorderPassword || false,
    tableOrderPayMode: shop.POS_options?.tableOrderPayMode || null,
    tableOrderCustomerInfo: shop.POS_options?.tableOrderCustomerInfo || null,
  };
}
