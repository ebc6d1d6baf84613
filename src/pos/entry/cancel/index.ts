export { cancelFee, cancelSummary, fullRefund, mostRefundable } from './amounts';
export { askToCall } from './call-instead';
export { type CancelReason, OrderCancels } from './order-cancels';
