import { MenuController } from '@ionic/angular/menu-controller';
import { Platform } from '@ionic/angular/platform';
import { Subject } from 'rxjs';
import { expect } from 'vitest';
import { Connection } from '#pos/orders';
import type { Shop } from '#records';
import { deviceOn, type DeviceOptions, type Prepared, projectWith, shop, type TestProject, user } from '#testing';
import { BoardScreen } from './board-screen';
import { BoardShop } from './feed/board-shop';
import { OrderrecordsPage } from './orderrecords.page';

/** The test cafe with table service and its waiter Sam. */
export const cafeWith = (documents: Prepared = {}, settings: Shop = {}) =>
  projectWith({
    'list/cafe1': shop({ POSTYPE: 'table', members: ['sam'], ...settings }),
    'user/sam': user({ name: 'Sam', shopkey: 'cafe1', shopowner: 'staff' }),
    ...documents,
  });

/** The board on a tablet, as it is when it has been entered; nothing has loaded yet. */
export async function enterBoard(project: TestProject, { width = 1280, ...options }: DeviceOptions & { width?: number } = {}) {
  const device = await deviceOn(project, { uid: 'sam', session: true, ...options });
  const board = device.make(OrderrecordsPage, {}, [
    [Connection, BoardScreen, BoardShop],
    { provide: Platform, useValue: { width: () => width, height: () => 800, resize: new Subject() } },
    { provide: MenuController, useValue: { enable: async () => undefined } },
  ]);
  board.ngOnInit();
  board.ionViewWillEnter();
  board.ionViewDidEnter();
  /** The board's newest copy of an order. */
  const docket = (orderkey: string) => board.day.dockets.get(orderkey)!;
  return { board, device, docket, person: device.person };
}

export async function openBoard(...where: Parameters<typeof enterBoard>) {
  const entered = await enterBoard(...where);
  await expect.poll(() => entered.board.day.isLoading).toBe(false);
  return entered;
}
