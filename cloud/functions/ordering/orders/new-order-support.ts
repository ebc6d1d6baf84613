import { orderPath } from '#records';
import type { CloudFunction } from '../../function';
import { acceptOrder } from './accept-order';
import { countOrder, countUnpaid } from './count-order';
import { createOrder } from './create-order';

/** A cart's order that is paid at the counter. There is no payment to confirm, so `directpayment` changes nothing. */
export const newOrderSupport: CloudFunction = {
  async post(sent, context) {
    const { documents } = context;
    const shopkey = sent.object('orderdata').object('detail').id('shopkey');
    let id = sent.has('id') ? sent.id('id') : documents.newId();
    let first = await documents.get(orderPath(id));
    // All guests at a table know the id that their order will get, so one of them may have used it at another shop. A repetition must find the
    // same free one.
    while (first && first.detail.shopkey !== shopkey) first = await documents.get(orderPath((id += 'x')));
    // Asked first: what was right for the first request need not be right any more.
    if (first) return { id, shortno: first.orderinfo.shortno };
    const input = sent.with({ id });
    await countOrder(input, context);
    const { byStaff, ...order } = await acceptOrder(input, context, { byCard: false });
    await countUnpaid(order, byStaff, context);
    return createOrder(order, context);
  },
};
