export * from './paid';
export * from './total';
export * from './ordered-lines';
export * from './payment';
export * from './heading';
export * from './tender-types';
