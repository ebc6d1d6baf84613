import { type CustomerOptions, type OrderType, placeLabel, type ServiceType } from '#records';
import type { OrderDraft } from '#records/sale';

/** A takeaway counter's table gives dine-in orders that are picked up. */
const isCollected = (pickup: OrderType, tableType?: ServiceType) =>
  pickup === 'pickup' || (pickup === 'dinein' && tableType === 'takeaway');

export const isTracked = ({ orderinfo, detail }: OrderDraft, tableType?: ServiceType) =>
  !detail.market && isCollected(orderinfo.pickup, tableType);

export function shopNotices(options: CustomerOptions | undefined, pickup: OrderType, tableType?: ServiceType): string[] {
  const notices = [
    options?.ordernotice_general,
    pickup === 'delivery' && options?.ordernotice_delivery,
    isCollected(pickup, tableType) && options?.ordernotice_takeaway,
    pickup === 'dinein' && (tableType ?? 'dinein') === 'dinein' && options?.ordernotice_dinein,
  ];
  return notices.flatMap(notice => notice || []);
}

export const destinationText = (order: OrderDraft) => placeLabel(order, { unnamed: ['pickup', 'delivery', 'dinein'] });
