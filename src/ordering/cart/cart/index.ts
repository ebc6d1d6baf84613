// For a variant of the cart.
export { CartScreen } from './cart-screen';
export { OLDER_CART } from './cart-terms';
export { CartViewComponent } from './parts/cart-view.component';
export { PlacedOrderComponent } from './parts/placed-order.component';
