export { BillOrderHelper } from './bill-order-helper';
export { SavedBills } from './saved-bills';
export { UnplacedOrders } from './unplaced-orders';
