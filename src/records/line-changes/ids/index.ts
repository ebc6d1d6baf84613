// For screens that only find lines again, and never change them.
export * from './line-ids';
export * from './positions';
