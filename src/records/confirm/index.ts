export { type AutoConfirmSettings, automaticFields, isDue } from './automatic';
export { type Confirmation, confirmFields, finishFields, isMarketplaceOrder, type OrderFields, skippedLines } from './order-fields';
export { type Goal, lastLineFields, lineStateOf, needsCooking } from './last-line';
