import { shopPath } from '#records';
import type { Allowance, CloudFunction } from '../../function';
import { acceptOrder } from './accept-order';
import { countOrder } from './count-order';
import { createOrder, placedBefore } from './create-order';

/** From one address at one shop. Nobody knows who sends them, and an automatic till has each cooked. A table with a code is known. */
const UNPAID: Allowance = { times: 80, minutes: 10 };

/** A cart's order that is paid at the counter. There is no payment to confirm, so `directpayment` changes nothing. */
export const newOrderSupport: CloudFunction = {
  async post(input, context) {
    // Asked first: what was right for the first request need not be right any more.
    const first = input.has('id') && (await placedBefore(context.documents, input.id('id')));
    if (first) return first;
    await countOrder(input, context);
    const { byStaff, ...order } = await acceptOrder(input, context, { byCard: false });
    const { shopkey, tableno } = order.orderdata.detail;
    const hasCode = tableno != null && (await context.documents.get(shopPath(shopkey)))?.setTableorderPassword;
    if (!byStaff && !hasCode) await context.limits.spend(`unpaid orders/${shopkey}/${context.address}`, UNPAID);
    return createOrder(order, context);
  },
};
