export { type ChangedOrder, OrderLines, type OrderChange } from './order-lines';
export { type DayFollower, type DayOrder, DayOrders, type DayResult, type WhichOrders } from './day-orders';
export { type Conclusion, OrderProgress, type Progress } from './order-progress';
