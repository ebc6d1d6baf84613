import type { OrderrecordsPage } from './orderrecords/orderrecords.page';

/** The order board, for the functions and components that work on it. Import it as a type only. */
export type Board = OrderrecordsPage;
