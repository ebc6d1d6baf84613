import type { CloudFunction } from '../../function';
import { acceptOrder } from './accept-order';
import { createOrder, placedBefore } from './create-order';
import { sentLines } from './sent-lines';

/** For each address and shop. Twenty phones behind one address may order all day without a pause. */
const ALLOWANCE = { times: 600, minutes: 10 };
/** Checking an order takes as long as it has lines. */
const LINES_A_USE = 10;

/** A cart's order that is paid at the counter. There is no payment to confirm, so `directpayment` changes nothing. */
export const newOrderSupport: CloudFunction = {
  async post(input, context) {
    // Asked first: what was right for the first request need not be right any more.
    const first = input.has('id') && (await placedBefore(context.documents, input.id('id')));
    if (first) return first;

    const detail = input.object('orderdata').object('detail');
    const uses = Math.ceil(sentLines(detail).length / LINES_A_USE);
    for (let use = 0; use < uses; use++) await context.limits.spend(`orders/${detail.id('shopkey')}/${context.address}`, ALLOWANCE);
    return createOrder(await acceptOrder(input, context, { byCard: false }), context);
  },
};
