export { type AutoConfirmSettings, automaticFields, automaticTime, canConfirmUnseen, isDue } from './automatic';
export { type FoodScreens, foodScreensOf, isDoneWhenCleared, isInUse } from './food-screens';
export { hallMenuWork, type HallScope, hallScopeOf, type HallWork } from './hall-work';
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
