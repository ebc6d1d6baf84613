export * from './balance';
export * from './card';
export * from './sale';
