export { dropCashOuts } from './cash-outs';
export { ChargedGiftcards } from './charged-giftcards';
export { LatePayments } from './late-payments';
export { SavedBills } from './saved-bills';
export { eftpossettingModal } from './terminal/setting-dialogs';
export { UnplacedOrders } from './unplaced-orders';
