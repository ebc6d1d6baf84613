import { type LimitTime, type WallClock, windowState } from '#records';
import type { WindowMarks } from './listed';

/** What the window with this label means now for the items of a category. `day` is the shop's day, 0 for Sunday. */
export function windowMarks(label: string | null | undefined, windows: readonly LimitTime[], now: WallClock, day: number): WindowMarks {
  const window = label ? windows.find(candidate => candidate.label === label) : undefined;
  const state = window && windowState(window, now, day);
  if (!window || state === 'unreadable') return { limit: label || null };

  const isLimittimeNow = state === 'open';
  if (!window.rate) return { limit: isLimittimeNow ? null : window, isLimittimeNow };
  return {
    limit: isLimittimeNow ? window.label : null,
    isLimittimeNow,
    discountrate_fromCat: state === 'offDay' ? undefined : Number(window.rate),
  };
}

/** The item cannot be ordered now. */
export const isOutOfHours = (marks: WindowMarks) => !!marks.limit && !marks.isLimittimeNow && !marks.discountrate_fromCat;
