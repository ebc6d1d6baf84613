export { type ChangedOrder, OrderLines, type OrderChange } from './order-lines';
