/*
 * Creates two branches that sell the same coffee and point to each other. Both start from one
 * shared shop, to which each adds its name, address and picture. The first branch then gets a
 * table, and a link that leads to it.
 */
import { type MenuItem, type QrLink, type Shop, ShopStatus, slugOf } from '#records';
import { shopfront } from './pictures/shopfront';
import type { Seeding } from './seeding';
import { alwaysOpen, layout, table } from './shop-parts';

const branches = [
  { key: 'bean-city', name: 'Bean There City', address: '120 Edward Street, Brisbane City QLD 4000' },
  { key: 'bean-valley', name: 'Bean There Valley', address: '15 James Street, Fortitude Valley QLD 4006' },
];

/**
 * The menu item and the shop's category list both use this, so their slugs match.
 */
const category = { name: 'Coffee', slug: 'coffee' };

const espresso: MenuItem = {
  name: 'Espresso',
  category: category.name,
  category_slug: category.slug,
  price_pickup: 4,
  price_delivery: 4,
  price_dinein: 4,
  menustatus: true,
};

/**
 * The notice stands here twice with the same words, once plain and once as HTML. A change to one
 * needs the same change in the other.
 */
const shared: Shop = {
  status: ShopStatus.open,
  openhours: alwaysOpen,
  lastorderTime: 0.5,
  shopPayable: true,
  newOrderedCate: [{ ...category, limit: null, visible: true }],
  itemcount: 1,
  franchiseAlert: true,
  notice: 'Closed on New Year’s Day\nWe are back on 2 January at seven.',
  notice_form: '<b style="color: #cf2a1a; font-size: 1.25em">Closed on New Year’s Day</b><br>We are back on 2 January at seven.',
  notice_autopopup: true,
};

/** Only the first branch has tables. They ask for a mobile number and show the kitchen's progress. */
const withTables: Shop = {
  POSTYPE: 'table',
  POS_options: { QRcallattendant: true, tableOrderCustomerInfo: 1, tableOrderAutoExpire: true, displayProcess: 4 },
  ...layout([table(1, 0, 0)]),
};

/** Two branches of a franchise, with a formatted notice that pops up. The link `/q/bean1` is a table of the first. */
export async function seedBranches(seeding: Seeding) {
  for (const { key, name, address } of branches) {
    const picture = await seeding.picture(`shopstuff/${key}`, shopfront, { shopkey: key });
    // Each branch lists the others and never itself: bean-city has only bean-valley.
    const franchiseList = branches.filter(other => other.key !== key).map(other => ({ shopkey: other.key }));
    seeding.documents.set(`list/${key}`, { ...shared, ...picture, name, namelower: slugOf(name), address, franchiseList });
    seeding.documents.set(`list/${key}/menu/espresso`, espresso);
  }
  const [{ key, name }] = branches;
  // Must follow the loop, because the update adds to a shop that is already stored.
  seeding.documents.update(`list/${key}`, withTables);
  // The link holds the table's number as text, here table 1 of the layout above.
  seeding.documents.set('qrlink/bean1', { shopkey: key, shopname: name, do: '1' } satisfies QrLink);
}
