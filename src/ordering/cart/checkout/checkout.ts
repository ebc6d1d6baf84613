import { Injectable } from '@angular/core';
import { DeviceStorage } from '#platform';
import { CardPayments } from '../card/card-payments';
import { InterruptedOrder } from '../card/interrupted-order';
import { OrderChecks } from './order-checks';
import { OrderIds } from './order-ids';
import { OrderSender } from './order-sender';
import { PlacedOrders } from './placed-orders';
import { SharedCarts } from './shared-carts';
import { StaffOrders } from './staff-orders';

/** The services that a cart checks out with. */
@Injectable({ providedIn: 'root' })
export class Checkout {
  constructor(
    readonly storage: DeviceStorage,
    readonly checks: OrderChecks,
    readonly ids: OrderIds,
    readonly sender: OrderSender,
    readonly staffOrders: StaffOrders,
    readonly sharedCarts: SharedCarts,
    readonly placedOrders: PlacedOrders,
    readonly cards: CardPayments,
    readonly interrupted: InterruptedOrder,
  ) {}
}
