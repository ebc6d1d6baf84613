export type { BoardCategory, BoardGroup } from './orderrecords/feed/board-menu';
export type { Hall } from './orderrecords/hall/hall';
export type { CardActions } from './orderrecords/list/card-actions';
