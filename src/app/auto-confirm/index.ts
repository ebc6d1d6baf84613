export { ConfirmLog } from './confirm-log';
export { NewOrderPrints } from './new-order-prints';
export { type Claim, type ClaimOn, PrintClaims } from './print-claims';
