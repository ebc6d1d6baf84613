export { cancelFee, cancelSummary, fullRefund, mostRefundable } from './amounts';
export { type Cancelled, type CancelReason, OrderCancels } from './order-cancels';
