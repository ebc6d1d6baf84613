/*
 * Stores the main restaurant: its settings, floor plan, picture, staff codes and QR links. The
 * picture is stored first, because its addresses go into the shop's record, and the rest is
 * written in one batch. The links are derived from the floor plan, so a table added there gets its
 * link without further changes.
 */
import { type QrLink, type Shop, type ShopCodes, ShopStatus, slugOf } from '#records';
import { geohashForLocation } from 'geofire-common';
import { GeoPoint, serverTime } from '../functions/documents';
import { shopfront } from './pictures/shopfront';
import { restaurant, type Seeding } from './seeding';
import { alwaysOpen, layout, resetHour, table } from './shop-parts';

/**
 * The 'brick' counter takes a cell but is not a real table, so numbers 1 to 10 get links and 11
 * does not. The patio row ends at 15 + 5 = 20, which puts the pseudo cells at row 21.
 */
const floor = layout([
  table(1, 0, 0),
  table(2, 6, 0),
  table(3, 12, 0),
  table(4, 18, 0, { cols: 7 }),
  table(5, 0, 6, { type: 'circ' }),
  table(6, 6, 6, { type: 'circ' }),
  table(7, 12, 6, { type: 'diamond' }),
  table(8, 18, 6, { cols: 7, name: 'Booth' }),
  table(9, 0, 15, { type: 'circ', name: 'Patio 1' }),
  table(10, 6, 15, { type: 'circ', name: 'Patio 2' }),
  table(11, 12, 12, { type: 'brick', name: 'Counter', cols: 13, rows: 2, minItemCols: 2, minItemRows: 2, bgColor: '#333333' }),
]);

/**
 * Latitude first, then longitude, the order that both `GeoPoint` and `geohashForLocation` take.
 */
const place: [number, number] = [-27.4773, 153.012];

/** Every beginning of a word, from three letters on, finds the shop. */
const beginnings = (word: string) => Array.from({ length: word.length - 2 }, (_, index) => word.slice(0, index + 3));

/**
 * 'wattlerye' yields seven beginnings, from 'wat' to the whole word; 'rye' is added by hand
 * because it is not one of them. `resetHour()` is evaluated when the module loads, not when the
 * seed runs.
 */
const shop: Shop = {
  name: restaurant.name,
  namelower: slugOf(restaurant.name),
  shortinfo: 'All-day breakfast, burgers and good coffee',
  searchKeyword: [...beginnings('wattlerye'), 'rye', 'breakfast', 'burger', 'coffee'],
  contact: '+61755501234',
  email: 'hello@wattle.example',
  address: '48 Boundary Street, West End QLD 4101',
  position: { geopoint: new GeoPoint(...place), geohash: geohashForLocation(place, 9) },
  timeZoneId: 'Australia/Brisbane',
  abn: '12 345 678 901',
  status: ShopStatus.open,
  openhours: alwaysOpen,
  resettime: resetHour(),
  takeawayable: true,
  dineinable: true,
  deliverable: true,
  servicestatus: { takeaway: true, dinein: true, delivery: true },
  appPayable: true,
  shopPayable: true,
  preparingTime: 15,
  preparingTimeDisplay: { takeaway: true },
  POSTYPE: 'table',
  POS_options: { QRcallattendant: true, tableOrderForceExpire: true, showUnpaid: true },
  showcashdrawer: true,
  addorder_option: { useshortno: true, notetag: ['Allergy', 'Sauce on the side', 'Extra hot', 'Cut in half'] },
  customer_options: { ordernotice_takeaway: 'Collect your order at the counter by the front window.' },
  cart_option: {},
  shop_options: {},
  KDS_options: {},
  clienttablet_options: {},
  ...floor,
};

/**
 * Kept in a private document under the shop, apart from the settings.
 */
const codes: ShopCodes = { password_manage: '1234', password_clearbill: '5678', unlockcode: '0000' };

/** The restaurant, with the links `/q/table1` to `/q/table10` and `/q/takeaway`. */
export async function seedSettings(seeding: Seeding) {
  const { key, name } = restaurant;
  const picture = await seeding.picture(`shopstuff/${key}`, shopfront, { shopkey: key });
  seeding.documents.batch(batch => {
    // The id is what the address ends in and `do` is what opens, so 'table9' opens '9' even though
    // that table is called Patio 1.
    const link = (id: string, opens: string) => batch.set(`qrlink/${id}`, { shopkey: key, shopname: name, do: opens } satisfies QrLink);
    batch.set(`list/${key}`, { ...shop, ...picture, createdDate: serverTime(), lastupdate: serverTime() });
    batch.set(`list/${key}/private/codes`, codes);
    link('takeaway', 'takeaway');
    for (const number of floor.realTables ?? []) link(`table${number}`, String(number));
  });
}
