export * from './admission';
export * from './new-order';
export * from './totals';
