export * from './promotion';
export * from './screen-config';
export * from './tv-display';
