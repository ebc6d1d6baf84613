export { FreeTenders } from './free-tenders';
export { PaymentChecks } from './payment-checks';
export { SavedBills } from './saved-bills';
export { UnplacedOrders } from './unplaced-orders';
