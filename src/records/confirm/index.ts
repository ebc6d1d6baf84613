export { type AutoConfirmSettings, automaticFields, automaticTime, canConfirmUnseen, isDue } from './automatic';
export { type FoodScreens, foodScreensOf, isDoneWhenCleared } from './food-screens';
export {
  cancelledFields,
  type Confirmation,
  confirmFields,
  doneFields,
  finishFields,
  isMarketplaceOrder,
  kitchenStart,
  needsNoKitchen,
  needsNoPayment,
  type OrderFields,
} from './order-fields';
export { isCookedAgain, type KitchenWays, kitchenWaysOf, reachedState, reopening, servedFields, withoutDishFields } from './kitchen-work';
export { type Goal, lastLineFields, lineStateOf, needsCooking } from './last-line';
