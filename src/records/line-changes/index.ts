export * from './edits';
export * from './line-change';
export * from './line-ids';
export { atPresentPositions } from './positions';
export { paperNews } from './paper-news';
