import { deliveriesPath, type DeliveryJob, DeliveryStatus } from '../delivery';
import type { Condition, Query } from '../query';

const LATEST = 10;

/** The jobs that a driver is working on. */
export const runningJobsOf = (driver: string): Query<DeliveryJob> => ({
  collection: deliveriesPath,
  where: [
    ['delivery.uid', '==', driver],
    ['status', 'in', [DeliveryStatus.accepted, DeliveryStatus.pickedUp, DeliveryStatus.onTheWay, DeliveryStatus.arriving]],
  ],
});

/** The completed deliveries that were ordered in a stretch of time, newest first: one driver's or all, and with `latest` only ten. */
export function completedBetween(start: Date, end: Date, { driver, latest }: { driver?: string; latest?: boolean }): Query<DeliveryJob> {
  const own: Condition<DeliveryJob>[] = driver ? [['delivery.uid', '==', driver]] : [];
  return {
    collection: deliveriesPath,
    where: [...own, ['status', '==', DeliveryStatus.delivered], ['createdDate', '>=', start], ['createdDate', '<', end]],
    orderBy: [['createdDate', 'desc']],
    limit: latest ? LATEST : undefined,
  };
}
