import type { CloudFunction } from '../../function';
import { acceptOrder } from './accept-order';
import { countOrder, countUnpaid } from './count-order';
import { createOrder, placedBefore } from './create-order';

/** A cart's order that is paid at the counter. There is no payment to confirm, so `directpayment` changes nothing. */
export const newOrderSupport: CloudFunction = {
  async post(input, context) {
    // Asked first: what was right for the first request need not be right any more.
    const first = input.has('id') && (await placedBefore(context.documents, input.id('id')));
    if (first) return first;
    await countOrder(input, context);
    const { byStaff, ...order } = await acceptOrder(input, context, { byCard: false });
    await countUnpaid(order, byStaff, context);
    return createOrder(order, context);
  },
};
