export { type AutoConfirmSettings, automaticFields, isDue } from './automatic';
export {
  type Confirmation,
  confirmFields,
  doneFields,
  finishFields,
  isMarketplaceOrder,
  needsNoPayment,
  type OrderFields,
  skippedLines,
} from './order-fields';
export { isInKitchen, type KitchenWays, kitchenWaysOf, reachedState, reopening, servedFields, withoutDishFields } from './kitchen-work';
export { type Goal, lastLineFields, lineStateOf, needsCooking } from './last-line';
