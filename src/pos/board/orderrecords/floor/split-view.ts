import { deviceKeys } from '#app';
import type { StorageKey } from '#platform';
import type { Board } from '../../board';
import { docketColumns, limitedWidth, SPLIT_VIEW_FROM } from './rules/widths';

const panelSizes: StorageKey<{ shopkey: string; panelwidth: number }[]> = { name: 'panelsize_table' };

/** Decides anew for another width or kind of shop. Until then, a choice made by hand holds. */
export function deviceWidthFunc(board: Board) {
  const decidedFor = `${board.POSTYPE} ${board.devWidth}`;
  if (board.splitviewFor === decidedFor) return;
  board.splitviewFor = decidedFor;
  board.splitview = board.POSTYPE === 'table' && board.devWidth > SPLIT_VIEW_FROM;
}

export function fitToWindow(board: Board) {
  deviceWidthFunc(board);
  void docketCol_control(board);
}

/** The other pages of the till follow the stored choice. */
export function splitviewFunc(board: Board) {
  board.splitview = !board.splitview;
  board.storage.save('splitview', board.splitview);
}

export function resizer(board: Board, width: number) {
  board.panelwidth = limitedWidth(Math.round(width), board.devWidth);
}

const storedSizes = async ({ storage }: Board) => {
  const sizes = await storage.get(panelSizes);
  return Array.isArray(sizes) ? sizes : [];
};

export async function restorePanelwidth(board: Board) {
  board.panelwidth = (await storedSizes(board)).find(size => size.shopkey === board.shopkey)?.panelwidth ?? 0;
  await docketCol_control(board);
}

export async function savePanelsize_table(board: Board) {
  const { shopkey, panelwidth } = board;
  const others = (await storedSizes(board)).filter(size => size.shopkey !== shopkey);
  board.storage.save(panelSizes, [...others, { shopkey, panelwidth }]);
  await docketCol_control(board);
}

export async function resetPanelwidth(board: Board) {
  board.panelwidth = 0;
  await savePanelsize_table(board);
  board.presentToast('Reset adjusted size');
}

async function docketCol_control(board: Board) {
  board.docketcol = docketColumns(await board.storage.get(deviceKeys.docketColumns), board);
}
