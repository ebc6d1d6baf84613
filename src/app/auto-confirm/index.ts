export { ConfirmLog } from './confirm-log';
export { NewOrderPrints } from './new-order-prints';
