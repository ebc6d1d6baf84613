export * from './cart-entry';
export * from './cart-line';
export * from './divide';
export * from './line-price';
export * from './merge';
export * from './option-choices';
export * from './restore-choices';
export * from './staff-edits';
