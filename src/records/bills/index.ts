export * from './paid';
export * from './total';
