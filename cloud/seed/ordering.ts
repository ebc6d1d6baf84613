/*
 * Stores the test cafe, its one latte, two QR links and the app's counters in one batch. Key and
 * name come from `testCafe`, which the seeding of people also uses to find this shop.
 */
import { type AppCounters, type MenuItem, type QrLink, type Shop, ShopStatus, slugOf } from '#records';
import { choice, oneOf } from './menu-options';
import { type Seeding, testCafe } from './seeding';
import { alwaysOpen, layout, table } from './shop-parts';

/**
 * Shared by the shop's category list and the latte, so that the item's slug matches a listed
 * category.
 */
const category = { name: 'Hot Drinks', slug: 'hotdrinks' };

const shop: Shop = {
  name: testCafe.name,
  namelower: slugOf(testCafe.name),
  address: '1 Test Street, Brisbane QLD 4000',
  status: ShopStatus.open,
  openhours: alwaysOpen,
  appPayable: true,
  shopPayable: true,
  POSTYPE: 'table',
  POS_options: { QRcallattendant: true, tableOrderForceExpire: true },
  newOrderedCate: [{ ...category, limit: null, visible: true }],
  itemcount: 1,
  ...layout([table(12, 0, 0)]),
};

/**
 * Dine-in costs 5 against 4.5 for pickup and delivery. Large also sets explicit zeros for its
 * delivery and dine-in extras.
 */
const latte: MenuItem = {
  name: 'Latte',
  category: category.name,
  category_slug: category.slug,
  price_pickup: 4.5,
  price_delivery: 4.5,
  price_dinein: 5,
  menustatus: true,
  options: [oneOf('Size', [choice('Regular'), choice('Large', 1, { addtionalcost_deliver: 0, addtionalcost_dinein: 0 })])],
};

/** The test cafe, with the links `/q/t12` and `/q/tw`. Journeys rely on it being this plain. */
export function seedOrdering({ documents }: Seeding) {
  const { key, name } = testCafe;
  documents.batch(batch => {
    batch.set(`list/${key}`, shop);
    batch.set(`list/${key}/menu/latte`, latte);
    // The text `12` has to match the number passed to `table` in the layout.
    batch.set('qrlink/t12', { shopkey: key, shopname: name, do: '12' } satisfies QrLink);
    batch.set('qrlink/tw', { shopkey: key, shopname: name, do: 'takeaway' } satisfies QrLink);
    batch.set('app/common', { subscribeNo: 1000 } satisfies AppCounters);
  });
}
