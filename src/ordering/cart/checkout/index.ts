export { OrderChecks } from './order-checks';
export { OrderIds } from './order-ids';
export { lackingText } from './order-note';
export { asUnchecked, OrderWriter } from './order-writer';
export { type PlacedByStaff, StaffOrders, type StaffRequest } from './staff-orders';
export { unordered } from './unordered';
