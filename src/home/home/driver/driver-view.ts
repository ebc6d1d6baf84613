import type { SessionUser } from '#app';
import { DeliveryStatus, OrderState } from '#records';

/** A job's status in words, and the order state whose colours it wears. At the shop a job has no words. */
export const statusLooks: Partial<Record<DeliveryStatus, { text: string; tone: OrderState }>> = {
  [DeliveryStatus.open]: { text: 'Accepted', tone: OrderState.awaitingDriver },
  [DeliveryStatus.accepted]: { text: 'Accepted', tone: OrderState.awaitingDriver },
  [DeliveryStatus.waitingForFood]: { text: 'Waiting for food ready', tone: OrderState.awaitingDriver },
  [DeliveryStatus.pickedUp]: { text: 'Pick-up completed', tone: OrderState.preparing },
  [DeliveryStatus.onTheWay]: { text: 'Driver is on the way', tone: OrderState.preparing },
  [DeliveryStatus.arriving]: { text: 'Driver is arriving', tone: OrderState.ready },
  [DeliveryStatus.delivered]: { text: 'Completed', tone: OrderState.done },
  [DeliveryStatus.cancelled]: { text: 'Cancelled', tone: OrderState.cancelled },
};

/** Driving needs the phone app. In a browser, administrators may press the button and developers read that they could. */
export function driveButton(user: Pick<SessionUser, 'admin' | 'developer'> | null | undefined, native: boolean, outdated: boolean) {
  if (outdated) return { label: 'App update Required.', disabled: true };
  if (native) return { label: 'Go for a drive', disabled: false };
  return { label: user?.developer ? 'Go for a drive (Developer)' : 'Disabled on the web', disabled: !user?.admin };
}
