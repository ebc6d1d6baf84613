import { describe, expect, it } from 'vitest';
import type { PrinterSetting, Shop, ShoplistEntry, UserProfile } from '#records';
import { sessionUser } from './session-user';
import { codesOf } from './shop-codes';
import { entryChanges } from './shop-entry';
import { ownPrinterNow } from './own-printer';
import { shopSettings } from './shop-settings';
import { isBelow } from './version-check';

describe('the shop list entry', () => {
  const cafe: Shop = { name: 'Cafe' };
  const entry: ShoplistEntry = { shopkey: 'a', shopname: 'Cafe', index: 0 };
  const member = (changes: Partial<ShoplistEntry>, user: UserProfile = {}) => ({
    shopkey: 'a',
    shoplist: [{ ...entry, ...changes }],
    ...user,
  });
  const none = { shopPermission: null, shoppart: null };
  const nested = () => ({ partkey: 'k', title: 'Kitchen', days: { monday: [1, 2] } });

  it.each<{ why: string; user: UserProfile; shop?: Shop; changes?: object }>([
    { why: 'is in step without a thumbnail', user: member({ imgthumbUrl: null }) },
    { why: 'is in step with a shop that has no name', user: member({}), shop: {} },
    { why: 'is in step with an empty permission map', user: member({ permission: {} }, { shopPermission: {} }) },
    { why: 'is in step with a part that holds maps', user: member({ part: nested() }, { shoppart: nested() }) },
    { why: 'is not invented', user: member({ shopkey: 'b' }, { shopPermission: { refundable: true } }) },
    {
      why: 'hands on a permission without the list',
      user: member({ permission: { refundable: false } }, { shopPermission: { refundable: true } }),
      changes: { ...none, shopPermission: { refundable: false } },
    },
    { why: 'takes away a permission that it lacks', user: member({}, { shopPermission: { refundable: true } }), changes: none },
    {
      why: 'takes position, name and thumbnail',
      user: member({ index: 3, role: 'staff' }),
      shop: { name: 'Bar', imgthumb: { url: 'bar.jpg' } },
      changes: { ...none, shoplist: [{ shopkey: 'a', shopname: 'Bar', index: 0, role: 'staff', imgthumbUrl: 'bar.jpg' }] },
    },
    { why: 'takes no long text for a thumbnail', user: member({}), shop: { ...cafe, imgthumb: { url: 'x'.repeat(2000) } } },
    { why: 'loses a thumbnail that is gone', user: member({ imgthumbUrl: 'old.jpg' }), changes: { ...none, shoplist: [entry] } },
  ])('$why', ({ user, shop = cafe, changes }) => {
    const found = entryChanges(user, shop);
    expect(found).toEqual(changes);
    expect(entryChanges(JSON.parse(JSON.stringify({ ...user, ...found })), shop), 'once it is stored').toBeUndefined();
  });
});

it.each<{ why: string; shop: Shop; terminal?: string; settings: object }>([
  { why: 'free a paid table by default', shop: { autoRemovePaidDocketWhenDone: null }, settings: { autoRemovePaidDocketWhenDone: true } },
  { why: 'keep the table when told', shop: { autoRemovePaidDocketWhenDone: false }, settings: { autoRemovePaidDocketWhenDone: false } },
  {
    why: 'count the printers of each kind',
    shop: { printer_setting: [{ sticker: true }, { sticker: true, ordernumber: true }, {}] } as Shop,
    settings: { autostickerprint: 2, autoordernoprint: 1 },
  },
  {
    why: 'prefer the terminal of this device',
    shop: { EFTPOS: { mode: 'servora', detail: Object.freeze({ defaultDeviceID: 'shop' }) } } as Shop,
    terminal: 'own',
    settings: { EFTPOSDATA: { detail: { defaultDeviceID: 'own' } }, payoutBoard: 'servora' },
  },
  {
    why: 'invent no terminal account',
    shop: {},
    terminal: 'own',
    settings: { EFTPOSDATA: { mode: null, detail: null }, payoutBoard: null },
  },
])('the settings of a shop $why', ({ shop, terminal, settings }) => expect(shopSettings(shop, terminal ?? null)).toMatchObject(settings));

it.each([
  { why: 'is renamed', list: ['a Hot Line', 'b Bar'], now: 'Hot Line' },
  { why: 'has a new address', list: ['c Kitchen', 'a Patio'], now: 'Kitchen' },
  { why: 'has left the list', list: ['b Bar', 'c Patio'], now: 'Kitchen' },
])("a device's printer that $why is called $now", ({ list, now }) => {
  const printers = (entries: string[]) => entries.map(entry => ({ type: 'Tcp/Ip', ip: entry[0], name: entry.slice(2) }) as PrinterSetting);
  expect(ownPrinterNow('Kitchen', printers(['a Kitchen', 'b Bar']), printers(list))).toBe(now);
});

it('takes a code from an older shop document only while the private one does not name it', () => {
  const older = { password_manage: '1111', password_clearbill: '2222', unlockcode: '3333' };
  expect(codesOf(older, { password_manage: '9999', unlockcode: null })).toEqual({ ...older, password_manage: '9999', unlockcode: null });
});

it.each([
  [1, true],
  [0, false],
  ['', false],
  [undefined, null],
] as const)('reads a stored roster right of %j as %j', (rosterQR_generator, read) =>
  expect(sessionUser('u', { rosterQR_generator }).rosterQR_generator).toBe(read),
);

it.each([
  ['2.3.9', '2.4.0', true],
  ['2.9.0', '2.10.0', true],
  ['2.4.0', '2.4.1', true],
  ['2.4.0', '2.4.0', false],
  ['3.0.0', '2.9.9', false],
  ['Web 9.0.0', '99.9.9', false],
  ['1.0.0', undefined, false],
])('version %s below %s: %s', (version, other, below) => expect(isBelow(version, other)).toBe(below));

it('gives the shop switcher names, whatever a shop has called itself', () =>
  expect(sessionUser('u', { shoplist: [{ shopkey: 'a', shopname: 5 as never }] }).shoplist).toEqual([{ shopkey: 'a', shopname: '5' }]));
