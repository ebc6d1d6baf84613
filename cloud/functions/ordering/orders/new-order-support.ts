import { orderPath } from '#records';
import type { CloudFunction } from '../../function';
import { acceptOrder } from './accept-order';
import { countOrder, countUnpaid } from './count-order';
import { createOrder } from './create-order';

/** A cart's order that is paid at the counter. There is no payment to confirm, so `directpayment` changes nothing. */
export const newOrderSupport: CloudFunction = {
  async post(sent, context) {
    const { documents } = context;
    const id = sent.has('id') ? sent.id('id') : documents.newId();
    const taken = await documents.get(orderPath(id));
    // Asked first: what was right for the first request need not be right any more.
    if (taken?.detail.shopkey === sent.object('orderdata').object('detail').id('shopkey')) return { id, shortno: taken?.orderinfo.shortno };
    // All guests at a table know the id that their order will get, so one of them may have used it at another shop.
    const input = sent.with({ id: taken ? documents.newId() : id });
    await countOrder(input, context);
    const { byStaff, ...order } = await acceptOrder(input, context, { byCard: false });
    await countUnpaid(order, byStaff, context);
    return createOrder(order, context);
  },
};
