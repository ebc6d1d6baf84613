export { bookingsAhead, lostTablesQuestion, takesOutTables } from './lost-tables';
export { type CellsChange, StoredLayout } from './stored-layout';
