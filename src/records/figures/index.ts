export { type DayTrade, figuresOfDay } from './day';
export { noFigures, storedFigures, sumOfFigures } from './sum';
export { listedItem, type ShopMenu, unsoldOf } from './unsold';
export * from './totals';
