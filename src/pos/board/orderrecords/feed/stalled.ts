import type { Board } from '../../board';

/** Every feed starts from the device's own copy; only one that stays there is worth telling. */
const GRACE_MS = 2000;

/** A till that has stopped listening must not look like a quiet evening. */
export function noteLive(board: Board, feed: string, isLive: boolean) {
  const timer = `${feed} stalled`;
  const others = () => board.stalled.filter(name => name !== feed);
  if (isLive) {
    board.held.release(timer);
    board.stalled = others();
  } else board.held.after(timer, GRACE_MS, () => (board.stalled = [...others(), feed]));
}
