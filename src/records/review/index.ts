export * from './rating-summary';
export * from './review';
