export { cancelFee, cancelSummary, fullRefund, mostRefundable } from './amounts';
export { type CancelReason, OrderCancels } from './order-cancels';
