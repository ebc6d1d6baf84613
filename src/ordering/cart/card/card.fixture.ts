import { expect } from 'vitest';
import { PaymentPlatform } from '#platform/payments';
import { UnseenPlatform } from '#platform/payments/testing';
import type { Shop } from '#records';
import { type TestCard, testCards } from '#records/payment';
import { line, type TestProject } from '#testing';
import { latestCharges } from '../../../../cloud/control/panels/charges';
import { cafeWith, ordersOf, type Visit, visit } from '../cart/cart.fixture';

/** Its latte costs 20.00, and 23.10 by card. */
export const cardCafe = (settings: Shop = {}) =>
  cafeWith({ appPayable: true, surcharge: 10, customer_options: { addProcessingFee: true }, ...settings }, { price_pickup: 20 });

export const cardOrCounter: Shop = { POS_options: { tableOrderPayMode: 2 } };

export const latte = (comment?: string) => line({ menuprice: 20, comment });

/** An open cart with its details filled in, whose card area has asked for its drop-in. */
export async function atCardArea(project: TestProject, { stored, ...how }: Visit & { stored?: Record<string, unknown> } = {}) {
  const platform = new UnseenPlatform();
  const device = { stored, providers: [{ provide: PaymentPlatform, useValue: platform }] };
  const opened = await visit(project, { lines: [latte()], device, ...how });
  const { cart } = opened;
  Object.assign(cart.customer, { name: 'Casey', contact: '0400000000', email: 'casey@example.com' });
  await cart.card.checkWebPaymethod(cart.paying.calcTotal());

  const dropin = () => platform.mounted[0];
  const done = () => expect.poll(() => cart.paying.isOnPaying).toBe(false);
  const press = (card: TestCard) => {
    dropin().card.fillIn(testCards[card].number);
    dropin().pay();
  };
  const pay = async (card: TestCard) => {
    press(card);
    await done();
  };
  return { ...opened, platform, dropin, press, pay, done };
}

export const chargesOf = (project: TestProject) => latestCharges(project.cloud.firestore.project(project.id), 100);

/** What has come of all the paying: the cents of each charge, each order's mark, and where invoices went. */
export async function outcomeOf(project: TestProject) {
  return {
    charged: chargesOf(project).flatMap(({ status, purchase }) => (status === 'authorised' ? [purchase?.cents] : [])),
    orders: (await ordersOf(project)).map(({ orderinfo }) => orderinfo.paid),
    invoices: project.cloud.outbox.mails.list(project.id).map(({ dest }) => dest),
  };
}

export const PAID_ONCE = { charged: [2310], orders: ['app-paid'], invoices: ['casey@example.com'] };
export const NOTHING = { charged: [], orders: [], invoices: [] };
