export { TableSessions } from './table-sessions';
export { isAllSettled, type Standing, standingOf } from './visit';
