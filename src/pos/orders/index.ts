export { Connection } from './connection';
export { type ChangedOrder, OrderLines, type OrderChange } from './order-lines';
export { type DayFollower, type DayOrders, followOrders, ordersOfDay, type OrdersWanted } from './day-orders';
export { type Docket, type DocketMarks, docketOf } from './docket';
export { type Conclusion, OrderProgress, type Progress } from './order-progress';
export { RunningDay } from './running-day';
export { singleBillDocket, tableBillDocket } from './bill-docket';
export { drawTableCode, TableCodes } from './table-codes';
export { changeBillDockets } from './bill-patch';
