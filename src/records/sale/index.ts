export * from './new-order';
export * from './totals';
