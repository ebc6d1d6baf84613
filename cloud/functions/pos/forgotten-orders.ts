import { HOUR_MS, isVoided, type Order, ordersPath, OrderState } from '#records';
import type { Job } from '../function';
import { askForRefund, tellStaff } from './tenders/checks';

/** The tablet that cancelled it has asked for the refund in a second step, which may have failed. */
const isOwedToCustomer = ({ orderinfo: { charged, toMerchant }, detail }: Order) =>
  detail.state === OrderState.cancelled && !toMerchant && !!charged && charged.refunded < charged.amount;

/** Tells a shop of the money of customers whom it has forgotten, before its boards leave the day. */
export const tellForgotten: Job = {
  schedule: { everyMinutes: 60 },
  async run({ documents, now }) {
    const hoursAgo = (hours: number) => new Date(now.getTime() - hours * HOUR_MS);
    // Each order is looked at twice, as a run may be missed.
    const paid = await documents.list({
      collection: ordersPath,
      where: [
        ['orderinfo.paid', '==', 'app-paid'],
        ['orderinfo.orderdate', '>=', hoursAgo(4)],
        ['orderinfo.orderdate', '<', hoursAgo(2)],
      ],
    });
    for (const { id, data } of paid) {
      const { shopkey, state } = data.detail;
      const order = `#${data.orderinfo.orderno}`;
      if (isVoided(shopkey)) continue;
      if (isOwedToCustomer(data))
        await askForRefund(documents, shopkey, id, `${order} is cancelled, but its customer has not got the money back.`);
      else if (state === OrderState.new)
        await tellStaff(documents, shopkey, `new-${id}`, `${order} is paid online, and nobody has confirmed it yet.`);
    }
  },
};
