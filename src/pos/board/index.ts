export type { Board } from './board';
export type { BoardCategory, BoardGroup } from './orderrecords/feed/board-menu';
