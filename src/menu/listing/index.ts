export { arrangeByCategory, byPosition, isVisible, regroup, withSettings } from './arrange';
export { categoriesOfGroup, firstGroup, groupsOf, isGroupOffered, type TableMode } from './groups';
export type { FinalPrices, ListedCategory, ListedItem, WindowMarks } from './listed';
export { acronymOf, isOffHours, type MenuSection, type PricedItem, pricedMenu, sectionsOf, windowAlert, windowStates } from './priced';
export { finalPrices } from './prices';
export { isOutOfHours, windowMarks } from './windows';
