import { MenuController } from '@ionic/angular/menu-controller';
import { Platform } from '@ionic/angular/platform';
import { Subject } from 'rxjs';
import { expect } from 'vitest';
import { deviceOn, order, shop, stamp, type TestProject, user } from '#testing';
import { HomePage } from './home.page';

const shoplist = (role: 'owner' | 'staff') => [
  { shopkey: 'cafe1', shopname: 'Test Cafe', role, index: 0 },
  { shopkey: 'bar', shopname: 'Banksia Bar', role: 'staff' as const, index: 1 },
];

/** Olivia owns the cafe and works at the bar, Sam works in both; Casey is a customer, Dev a driver. */
export const town = {
  'list/cafe1': shop({ POSTYPE: 'table', uid: 'olivia', members: ['olivia', 'sam'], contact: '+61 7 5550 1234' }),
  'list/cafe1/private/codes': { unlockcode: '1111', password_manage: '1234' },
  'list/bar': shop({ name: 'Banksia Bar', members: ['olivia', 'sam'] }),
  'user/olivia': user({ shopkey: 'cafe1', shoplist: shoplist('owner') }),
  'user/sam': user({ shopkey: 'cafe1', shopowner: 'staff', shoplist: shoplist('staff') }),
  'user/casey': user(),
  'user/dev': user({ driver: true }),
};

/** The higher its number, the newer. */
export const orderOf = (uid: string, number: number, fields: Parameters<typeof order>[0] = {}) =>
  order({
    orderno: String(number),
    orderdate: stamp(Date.now() - 60_000 + number),
    ...fields,
    orderinfo: { uid, ...fields.orderinfo },
  });

type Visit = NonNullable<Parameters<typeof deviceOn>[1]>;

/** A new home page on a new device, entered as the router would. */
async function enterHome(project: TestProject, visit: Visit = {}) {
  const window = { px: 390, resize: new Subject<void>(), width: () => window.px };
  const providers = [
    { provide: Platform, useValue: window },
    { provide: MenuController, useValue: { enable: async () => undefined } },
  ];
  const device = await deviceOn(project, { session: true, ...visit, providers });
  const page = device.make(HomePage);
  void page.ngOnInit();
  page.ionViewWillEnter();
  page.ionViewDidEnter();
  return { page, device, person: device.person, window };
}

/** The same, once its panel shows. */
export async function openHome(project: TestProject, visit: Visit = {}) {
  const home = await enterHome(project, visit);
  await expect.poll(() => home.page.role).toBeDefined();
  return home;
}
