export { dropCashOuts } from './cash-outs';
export { FreeTenders } from './free-tenders';
export { PaymentChecks } from './payment-checks';
export { SavedBills } from './saved-bills';
export { eftpossettingModal } from './terminal/setting-dialogs';
export { UnplacedOrders } from './unplaced-orders';
