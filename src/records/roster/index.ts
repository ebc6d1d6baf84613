export * from './attendance';
export * from './record';
export * from './shifts';
