export { isBrick } from '../table';
export * from './cells';
export * from './hall-tables';
export * from './layout';
export * from './placing';
