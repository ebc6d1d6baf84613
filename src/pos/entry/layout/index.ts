export { type CellsChange, StoredLayout } from './stored-layout';
