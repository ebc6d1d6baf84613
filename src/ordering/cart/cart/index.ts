// For a variant of the cart.
export { CartScreen } from './cart-screen';
export { CartViewComponent } from './parts/cart-view.component';
export { PlacedOrderComponent } from './parts/placed-order.component';
