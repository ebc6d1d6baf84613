/*
 * Fills the documents with three shops, one for each way to run a till, that sell copies of one
 * restaurant's menu. The restaurant has to be seeded first, since its shop, codes and menu are
 * read before anything is written here. One batch then writes for each shop its own document,
 * roles, codes, dishes, its people's profiles and a day of trade. The table shop gets a second
 * turn at the end, for its tablets and the links of its tables.
 */
import {
  type ClientTabletOptions,
  type MenuItem,
  type PosType,
  type Shop,
  type ShopPermission,
  shopPermissionsPath,
  type ShopRoles,
  ShopStatus,
  slugOf,
  type UserProfile,
} from '#records';
import { paperPrinters } from './printing';
import { restaurant, type Seeding } from './seeding';
import { alwaysOpen, layout, resetHour, table } from './shop-parts';
import { counterDay, seedDay, tableDay, tillAddress } from './till-days';

/**
 * The second argument steps by 5 along a row: tables 1 to 3 get 0, 5 and 10, and table 4 goes on
 * at 15. Tables 11 to 14 subtract 11 instead, so 14 lands at 15 too.
 */
const floor = layout([
  ...[1, 2, 3].map(number => table(number, (number - 1) * 5, 0)),
  table(4, 15, 0, { type: 'circ' }),
  table(5, 0, 6),
  table(6, 5, 6),
  table(7, 10, 6, { cols: 10 }),
  table(8, 0, 12, { cols: 10, name: 'Window' }),
  table(9, 10, 12, { type: 'circ' }),
  table(10, 15, 12, { type: 'circ' }),
  table(15, 0, 18, { type: 'brick', name: 'Bar', cols: 20, rows: 2, minItemCols: 2, minItemRows: 2, bgColor: '#DCDCD8' }),
  ...[11, 12, 13, 14].map(number => table(number, (number - 11) * 5, 21)),
]);

/** One shop for each way of running a till. */
export const tills = {
  table: { key: 'till-table', name: 'Harbour Table', roles: { till: 'owner', waiter: 'staff' }, day: tableDay, fields: floor },
  prepay: { key: 'till-prepay', name: 'Laneway Espresso', roles: { prepay: 'owner' }, day: counterDay, fields: {} },
  basic: { key: 'till-basic', name: 'Corner Takeaway', roles: { basic: 'owner' }, day: counterDay, fields: {} },
} satisfies Record<PosType, { key: string; name: string; roles: ShopRoles; day: unknown; fields: Shop }>;

/**
 * Keyed by uid, not by role. Whoever has no entry gets neither a permission field nor a permission
 * document.
 */
const permissions: Partial<Record<string, ShopPermission>> = { waiter: { refundable: true } };

/** The tablets on the table shop's tables. Between guests they show its first dishes. */
const tabletOptions = (menu: MenuItem[]): ClientTabletOptions => ({
  activation: true,
  displaySoldout: true,
  adjustSize: true,
  activeAnimation: true,
  welcomeMessages: 'Welcome!\nOrder whenever you are ready.',
  banner: menu
    .flatMap(({ img, imgthumb }) => (img && imgthumb ? { img: { url: img.url }, imgthumb: { url: imgthumb.url } } : []))
    .slice(0, 2),
});

/** They sell the restaurant's menu and share its codes. The table shop's links are `/q/harbour1` to `/q/harbour14`. */
export function seedTills(seeding: Seeding) {
  const { documents } = seeding;
  const model = documents.get<Shop>(`list/${restaurant.key}`)!;
  const codes = documents.get(`list/${restaurant.key}/private/codes`)!;
  const menu = documents.list<MenuItem>({ collection: `list/${restaurant.key}/menu` });
  // Spread before a shop's own fields, which therefore win. The printers and the reset hour are
  // worked out once for all three shops.
  const shared: Shop = {
    newOrderedCate: model.newOrderedCate,
    groupCategories: model.groupCategories,
    globalOptions: model.globalOptions,
    itemcount: model.itemcount,
    limittime: model.limittime,
    addorder_option: model.addorder_option,
    abn: model.abn,
    timeZoneId: model.timeZoneId,
    img: model.img,
    imgthumb: model.imgthumb,
    status: ShopStatus.open,
    openhours: alwaysOpen,
    resettime: resetHour(),
    address: tillAddress,
    contact: '+61755504321',
    deliverable: true,
    appPayable: true,
    showcashdrawer: true,
    printer_setting: paperPrinters(seeding),
    printer_autokitchen: true,
    POS_options: { QRcallattendant: true, showUnpaid: true },
  };

  documents.batch(batch => {
    for (const [POSTYPE, { key, name, roles, day, fields }] of Object.entries(tills)) {
      // The first key becomes the shop's `uid`, so the roles must name the owner first: `till`
      // before `waiter`.
      const members = Object.keys(roles);
      batch.set(`list/${key}`, { ...shared, ...fields, POSTYPE, name, namelower: slugOf(name), uid: members[0], members });
      batch.set(`list/${key}/private/roles`, roles);
      batch.set(`list/${key}/private/codes`, codes);
      for (const { id, data } of menu) batch.set(`list/${key}/menu/${id}`, data);
      for (const [uid, role] of Object.entries(roles)) {
        const entry = { shopkey: key, shopname: name };
        const permission = permissions[uid];
        // Spreading undefined adds nothing, so only `waiter` gets a `permission` key.
        const shoplist = [{ ...entry, role, index: 0, ...(permission && { permission }) }];
        const profile: UserProfile = {
          accounttype: 'Business',
          ...entry,
          shopowner: role,
          shoplist,
          ...(permission && { shopPermission: permission }),
        };
        if (permission) batch.set(shopPermissionsPath(key), { [uid]: permission });
        batch.update(`user/${uid}`, profile);
      }
      seedDay(batch, { shopkey: key, shopname: name }, day, menu);
    }
    const { key, name } = tills.table;
    // Comes after the loop, which sets the document that this adds to. Dishes that lack either
    // picture are dropped before two are taken, so a first dish without a thumbnail leaves its
    // place to the next.
    batch.update(`list/${key}`, { clienttablet_options: tabletOptions(menu.map(({ data }) => data)) });
    for (const number of floor.realTables ?? []) batch.set(`qrlink/harbour${number}`, { shopkey: key, shopname: name, do: String(number) });
  });
}
