export * from './card-fees';
export * from './events';
export * from './times';
