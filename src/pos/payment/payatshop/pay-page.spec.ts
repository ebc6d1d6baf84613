import { NavController } from '@ionic/angular/nav-controller';
import { expect, it } from 'vitest';
import { deviceOn, projectWith, stamp } from '#testing';
import { docketOf } from './pay.fixture';
import { HISTORY, PayPage } from './pay-page';

const newOrder = docketOf([]);
const bill = {
  id: 'b1',
  data: { shopkey: 'cafe1', createdDate: stamp(), data: [], tbldata: [], orderkeyArr: [], ordernoArr: [], stateArr: [] },
};

it('leaves nothing for the next bill when it does not open, and what a second tap has handed over when it does', async () => {
  const device = await deviceOn(await projectWith({}));
  const { gv } = device;
  const [payPage, nav] = [device.get(PayPage), device.get(NavController)];
  gv.backrouter = '/home';
  const before = { tbldata: null, newOrderKey: undefined, billdata: null, billid: null, billshop: null, directCheckout: false };

  const failing = { refused: async () => false, broken: () => Promise.reject(new Error('The page did not load.')) };
  for (const navigateForward of Object.values(failing)) {
    Object.assign(nav, { navigateForward });
    await payPage.openCheckout({ newOrder, newOrderKey: 'o2', directCheckout: true }).catch(() => undefined);
    await payPage.openCheckout({ bill, backrouter: HISTORY }).catch(() => undefined);
    expect(gv).toMatchObject({ ...before, backrouter: '/home', tableDocketsAPADOrderkeys: [] });
  }

  const answers: ((isOpen: boolean) => void)[] = [];
  Object.assign(nav, { navigateForward: () => new Promise<boolean>(resolve => answers.push(resolve)) });
  const taps = [payPage.openCheckout({ bill, backrouter: HISTORY }), payPage.openCheckout({ newOrder, directCheckout: true })];
  for (const [at, answer] of answers.entries()) answer(at > 0);
  expect(await Promise.all(taps)).toEqual([false, true]);
  expect(gv).toMatchObject({ ...before, tbldata: [newOrder], directCheckout: true, backrouter: '/home' });
});
