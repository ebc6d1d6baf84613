export { figuresOfBill } from './bills';
export { type DayTrade, figuresOfDay } from './day';
export { isSale, saleOf } from './orders';
export { detailsIn, noFigures, storedFigures, sumOfFigures } from './sum';
export { listedItem, type ShopMenu, unsoldOf } from './unsold';
export * from './totals';
