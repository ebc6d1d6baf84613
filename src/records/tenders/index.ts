export * from './parts';
export * from './percentages';
export * from './refund';
export * from './restore';
export * from './worked-out';
