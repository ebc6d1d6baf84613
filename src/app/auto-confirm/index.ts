export { NewOrderPrints } from './new-order-prints';
