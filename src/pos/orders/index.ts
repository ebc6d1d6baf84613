export * from './display';
export { type ChangedOrder, OrderLines, type OrderChange } from './order-lines';
export { assumedBy } from './assumed';
export { type Decided, deciding } from './deciding';
export { singleBillDocket, tableBillDocket } from './bill-docket';
export { TableCodes } from './table-codes';
export { changeBillDockets } from './bill-patch';
export { clearTableCall } from './table-calls';
export { clearedRemark, hasCustomersNote, hasMoved, placeInBill } from './docket-remarks';
