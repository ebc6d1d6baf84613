export { bookingsAhead, lostTablesQuestion } from './lost-tables';
export { type CellsChange, StoredLayout } from './stored-layout';
