export * from './days';
export * from './estimate';
export * from './line';
export * from './notices';
export * from './registration';
export * from './settings';
