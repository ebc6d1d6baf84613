export * from './audience';
export * from './campaign';
export * from './message';
