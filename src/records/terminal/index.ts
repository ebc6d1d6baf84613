export * from './answers';
export * from './messages';
