export { type CallKind, TableCalls } from './table-calls';
export { lacksOrderCode, TableOrders } from './table-orders';
export { TableSessions } from './table-sessions';
export { hasOrderedFrom, isAllSettled, movedTo, type VisitState, visitStateOf } from './visit';
