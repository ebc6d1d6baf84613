/*
 * Writes one shop with two dishes, one table and two links. The options sit on the shop and on the
 * dishes, and the links lead to a table and to takeaway.
 */
import { type MenuItem, newCartKey, type QrLink, type Shop, ShopStatus, slugOf } from '#records';
import type { Seeding } from './seeding';
import { alwaysOpen, layout, table } from './shop-parts';

const [shopkey, shopname] = ['harbour', 'Harbour Grill'];

const shop: Shop = {
  name: shopname,
  namelower: slugOf(shopname),
  address: '2 Wharf Street, Brisbane QLD 4000',
  status: ShopStatus.open,
  openhours: alwaysOpen,
  appPayable: true,
  shopPayable: true,
  surcharge: 10,
  setTableorderPassword: true,
  POS_options: { tableOrderPayMode: 2 },
  addorder_option: { useCustomerNo: true },
  cart_option: { sumorder: true, scheduleOrderOn: true, disposable: true },
  customer_options: { addProcessingFee: true, customerFeeRate: 2 },
  newOrderedCate: ['Grill', 'Sides'].map(name => ({ name, slug: slugOf(name), visible: true })),
  itemcount: 2,
  ...layout([table(1, 0, 0)]),
};

/**
 * The rice names the category Grill, which is that of the rib. If the category is renamed, both
 * must change, and the shop's category list too.
 */
const menu: MenuItem[] = [
  { name: 'Short Rib', category: 'Grill', price_pickup: 24, minimumOrder: true, cartNoticeText: 'The grill takes about 20 minutes.' },
  { name: 'Steamed Rice', category: 'Sides', price_pickup: 3, requireSpecificOrder: 'Grill' },
];

/** A shop with the cart's rarer settings. At `/q/grill1` (order code 2468) guests order together; `/q/grillroom` asks for a room. */
export function seedCheckout({ documents }: Seeding) {
  documents.batch(batch => {
    batch.set(`list/${shopkey}`, shop);
    for (const item of menu)
      batch.set(`list/${shopkey}/menu/${slugOf(item.name)}`, { ...item, category_slug: slugOf(item.category), menustatus: true });
    // The document's id is the table's number, as in the layout and in the link grill1. The cart
    // key is a new one at each seeding.
    batch.set(`list/${shopkey}/tableOrder/1`, { pwd: '2468', cartKey: newCartKey() });
    batch.set('qrlink/grill1', { shopkey, shopname, do: '1' } satisfies QrLink);
    // This link names no table. Its custom field asks the guest for a room instead.
    batch.set('qrlink/grillroom', {
      shopkey,
      shopname,
      do: 'takeaway',
      custom: { label: 'Your room number', tag: 'Room' },
    } satisfies QrLink);
  });
}
