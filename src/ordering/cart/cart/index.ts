// For a cart with a screen of its own.
import './icons';

export { CartScreen } from './cart-screen';
export { CartTotalsComponent } from './parts/cart-totals.component';
export { OrderLinesComponent } from './parts/order-lines.component';
export { PlacedOrderComponent } from './parts/placed-order.component';
export { SharedOrderComponent } from './parts/shared-order.component';
