export { type CallKind, TableCalls } from './table-calls';
export { tableOrdersSince } from './table-orders';
export { TableSessions } from './table-sessions';
export { isAllSettled, movedTo, type VisitState, visitStateOf } from './visit';
