export * from './checkout';
export * from './test-cards';
