/*
 * Runs the cancel screen against a test project with one stored order, then checks what was stored
 * and what staff got to see. Rows are ticked by setting their fields, as the template would.
 */
import { expect, it } from 'vitest';
import { docketOf } from '#pos/orders';
import type { Order } from '#records';
import { deviceOn, line, order, projectWith, shop, user } from '#testing';
import { CancelorderPage } from './cancelorder.page';

async function screenFor(placed: Order) {
  const project = await projectWith({
    'list/cafe1': shop({ members: ['sam'] }),
    'user/sam': user({ shopkey: 'cafe1' }),
    'order/a': placed,
  });
  const device = await deviceOn(project, { uid: 'sam', session: true });
  const page = device.make(CancelorderPage, { order: docketOf('a', placed), showCont: 'business' });
  page.ngOnInit();
  return { page, person: device.person, stored: async () => (await project.db.get<Order>('order/a'))! };
}

it('cancels the ticked one of two equal dishes, once it has a reason', async () => {
  // Cancelling the second line leaves 5.1 - 2.2. Unrounded, that falls just short of 2.9 in
  // floating point, so this also covers the rounding.
  const { page, person, stored } = await screenFor(
    order({ item: [line({ menuprice: 2.9 }), line({ menuprice: 2.2 })], orderinfo: { ordertotal: 5.1 } }),
  );
  page.rows[1].checked = 'inperson';
  // Choosing to write a reason is not enough while the text is empty.
  expect(page.hasAllReasons).toBe(false);
  page.type(page.rows[1], 'Spilt');
  await page.confirm();
  const { orderinfo, detail } = await stored();
  expect([orderinfo, detail.item.map(one => one.cancelreason)]).toMatchObject([{ calcedtotal: 2.9, activeitem: 1 }, [undefined, 'Spilt']]);
  expect(person.closings).toMatchObject([{ data: { reload: true, showCont: 'business' } }]);
});

it('leaves an order alone that would have to be refunded', async () => {
  const { page, person, stored } = await screenFor(order({ paid: 'app-paid' }));
  // A complete reason, so that confirm gets as far as its check of the payment.
  page.rows[0].checked = 'outstock';
  await page.confirm();
  expect([person.toasts.length, (await stored()).detail.state]).toEqual([1, 1]);
});
