export { BillOrderHelper } from './bill-order-helper';
export { SavedBills } from './saved-bills';
export { eftpossettingModal } from './terminal/setting-dialogs';
export { UnplacedOrders } from './unplaced-orders';
