export * from './member';
export * from './parts';
export * from './shoplist';
