export * from './admission';
export * from './charged-bill';
export * from './new-order';
export * from './staff-order';
export * from './totals';
