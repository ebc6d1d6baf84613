export { TableCalls } from './table-calls';
export { TableSessions } from './table-sessions';
export { isAllSettled, type Standing, standingOf } from './visit';
