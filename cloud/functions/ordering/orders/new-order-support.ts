import type { Allowance, CloudFunction } from '../../function';
import { acceptOrder } from './accept-order';
import { countOrder } from './count-order';
import { createOrder, placedBefore } from './create-order';

/** From one address at one shop. Nobody knows who sends them, and an automatic till has each cooked. At tables far more may order at once. */
const UNPAID_TAKEAWAYS: Allowance = { times: 40, minutes: 10 };

/** A cart's order that is paid at the counter. There is no payment to confirm, so `directpayment` changes nothing. */
export const newOrderSupport: CloudFunction = {
  async post(input, context) {
    // Asked first: what was right for the first request need not be right any more.
    const first = input.has('id') && (await placedBefore(context.documents, input.id('id')));
    if (first) return first;
    await countOrder(input, context);
    const { byStaff, ...order } = await acceptOrder(input, context, { byCard: false });
    const { shopkey, tableno } = order.orderdata.detail;
    if (!byStaff && tableno == null) await context.limits.spend(`unpaid takeaways/${shopkey}/${context.address}`, UNPAID_TAKEAWAYS);
    return createOrder(order, context);
  },
};
