import { type Order, orderPath, OrderState } from '#records';
import type { Job } from '../function';
import { oneByOne } from '../one-by-one';
import { chargesPath } from '../ordering/cards/ledger';
import { askForRefund, paidHoursAgo, tellStaff } from './tenders/checks';

/** The tablet that cancelled it has asked for the refund in a second step, which may have failed. */
const isOwedToCustomer = ({ orderinfo: { charged, toMerchant }, detail }: Order) =>
  detail.state === OrderState.cancelled && !toMerchant && !!charged && charged.refunded < charged.amount;

/** Tells a shop of the money of customers whom it has forgotten, before its boards leave the day. */
export const tellForgotten: Job = {
  schedule: { everyMinutes: 60 },
  async run({ documents, now }) {
    // By the functions' books: anybody can place hundreds of orders that cost nothing.
    const paid = await documents.list({ collection: chargesPath, where: paidHoursAgo(now) });
    await oneByOne(paid, async ({ data: { reference: id, purchase } }) => {
      const order = await documents.get(orderPath(id));
      if (!purchase || order?.detail.shopkey !== purchase.shopkey) return;
      const number = `#${order.orderinfo.orderno}`;
      if (isOwedToCustomer(order))
        await askForRefund(documents, purchase.shopkey, id, `${number} is cancelled, but its customer has not got the money back.`);
      else if (order.detail.state === OrderState.new)
        await tellStaff(documents, purchase.shopkey, `new-${id}`, `${number} is paid online, and nobody has confirmed it yet.`);
    });
  },
};
