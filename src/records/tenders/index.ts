export * from './parts';
export * from './percentages';
export * from './promised';
export * from './refund';
export * from './restore';
export * from './wording';
export * from './worked-out';
