export * from './card';
export * from './sale';
