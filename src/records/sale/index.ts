export * from './admission';
export * from './new-order';
export * from './staff-order';
export * from './totals';
