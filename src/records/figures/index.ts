export { type DayTrade, figuresOfDay } from './day';
export { noFigures, storedFigures, sumOfFigures } from './sum';
export { type ShopMenu, unsoldOf } from './unsold';
export * from './totals';
