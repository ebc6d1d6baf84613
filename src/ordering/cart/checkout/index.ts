export { OrderChecks } from './order-checks';
export { OrderIds } from './order-ids';
export { OrderWriter } from './order-writer';
export { StaffOrders, staffOrderState } from './staff-orders';
