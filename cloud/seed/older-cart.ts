/*
 * Stores a bakery, its two menu items and two QR links in a single batch. The shop key forms the
 * document path and is repeated in both links, which is how a link points to its shop. One
 * category object feeds both the shop's category list and the menu items, so their names and slugs
 * agree.
 */
import { type MenuItem, type QrLink, type Shop, ShopStatus, slugOf } from '#records';
import type { Seeding } from './seeding';
import { alwaysOpen, layout, table } from './shop-parts';

/**
 * The link paths below spell out `bakery` themselves, so a new key has to be changed there too.
 */
const [shopkey, shopname] = ['bakery', 'Corner Bakery'];
const category = { name: 'From the Oven', slug: slugOf('From the Oven') };

const shop: Shop = {
  name: shopname,
  namelower: slugOf(shopname),
  address: '5 Mill Lane, Brisbane QLD 4000',
  status: ShopStatus.open,
  openhours: alwaysOpen,
  activeOldcart: true,
  appPayable: true,
  shopPayable: true,
  deliverable: true,
  surcharge: 10,
  addorder_option: { useCustomerNo: true, useshortno: true },
  customer_options: { addProcessingFee: true, ordernotice_takeaway: 'Collect your order at the side window.' },
  newOrderedCate: [{ ...category, visible: true }],
  itemcount: 2,
  ...layout([table(1, 0, 0)]),
};

/**
 * The length of this list has to agree with `itemcount` above.
 */
const menu: MenuItem[] = [
  { name: 'Beef Pie', price_pickup: 8 },
  { name: 'Sourdough Loaf', price_pickup: 11 },
].map(item => ({ ...item, category: category.name, category_slug: category.slug, menustatus: true }));

/** A shop that keeps the older cart: `/q/bakery` for takeaway, `/q/bakery1` at its table. */
export function seedOlderCart({ documents }: Seeding) {
  documents.batch(batch => {
    batch.set(`list/${shopkey}`, shop);
    for (const item of menu) batch.set(`list/${shopkey}/menu/${slugOf(item.name)}`, item);
    batch.set('qrlink/bakery', { shopkey, shopname, do: 'takeaway' } satisfies QrLink);
    // The `1` is the number given to `table` in the shop's layout.
    batch.set('qrlink/bakery1', { shopkey, shopname, do: '1' } satisfies QrLink);
  });
}
