export * from './author';
export * from './rating-summary';
export * from './review';
export * from './tip';
