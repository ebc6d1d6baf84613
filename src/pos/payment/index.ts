export { BillOrderHelper } from './bill-order-helper';
export { ChargedGiftcards } from './charged-giftcards';
export { SavedBills } from './saved-bills';
export { eftpossettingModal } from './terminal/setting-dialogs';
export { UnplacedOrders } from './unplaced-orders';
