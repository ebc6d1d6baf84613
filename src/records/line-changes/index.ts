export * from './edits';
export * from './ids';
export * from './line-change';
