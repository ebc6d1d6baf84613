export { type DayFollower, type DayOrders, followOrders, ordersOfDay, type OrdersWanted } from './day-orders';
export { type Docket, type DocketMarks, docketOf } from './docket';
