export { dropCashOuts } from './cash-outs';
export { LatePayments } from './late-payments';
export { OvertakenBills } from './overtaken-bills';
export { SavedBills } from './saved-bills';
export { eftpossettingModal } from './terminal/setting-dialogs';
export { UnplacedOrders } from './unplaced-orders';
