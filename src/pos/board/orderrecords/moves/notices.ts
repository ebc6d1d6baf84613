import type { OrderType } from '#records';
import type { PreparingTime } from './move-rules';

/** What is pushed about an order. The driver's text follows its number. */
export interface OrderNotice {
  customer: string;
  driver?: (order: string) => string;
}

export function confirmedNotice(cooktime: PreparingTime | null | undefined): OrderNotice {
  const when = (requester: string) =>
    cooktime === 'asrequest' ? `as ${requester} requested.` : cooktime ? `in ${cooktime} mins.` : 'as soon as possible.';
  return { customer: `Your food will be ready ${when('you')}`, driver: order => `${order} will be ready ${when('customer')}` };
}

export const confirmedAsDoneNotice: OrderNotice = {
  customer: 'Your food will ready as soon as possible.',
  driver: order => `${order} will ready as soon as possible.`,
};

export const delayNotice = (delay: PreparingTime): OrderNotice =>
  delay === 'asrequest'
    ? {
        customer: 'Update] Your food will be ready as you requested.',
        driver: order => `Update] ${order} will be ready as you requested.`,
      }
    : { customer: `Update] Your food need ${delay} mins more.`, driver: order => `Update] ${order} needs ${delay} mins more.` };

/** Who waits at home or at a table is not called to the counter. */
export const preparedNotice = (type: OrderType): OrderNotice => {
  const end = type === 'delivery' ? ' for the driver' : type === 'dinein' ? '' : ' for pick up';
  return { customer: `Done] Your food is now ready${end}.` };
};
