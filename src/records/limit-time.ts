import type { Keyed } from './edited-list';
import type { MenuCategory } from './menu-category';
import type { WallClock } from './shop-clock';
import { type DayName, dayNames, isInRange, runsOvernight } from './time-text';

/** An element of the shop's `limittime`: when a category can be ordered or, with a `rate`, when it is cheaper. */
export interface LimitTime extends Keyed {
  /** The name by which categories refer to it. */
  label: string;
  /** None means every day. */
  day?: DayName[] | null;
  /** The days as shown: "every day", "Wed", "Mon~Fri", "Mon,Wed,Fri". */
  daytxt?: string | null;
  /** "AM 11:30~PM 1:30" */
  text?: string | null;
  /** Percent off while the window is open. */
  rate?: number | null;
}

/** A shop's windows as one list: its limits, then the happy hours whose label no limit has. */
export function windowsOf(shop: { limittime?: LimitTime[] | null; happyhour?: LimitTime[] | null }): LimitTime[] {
  const limits = shop.limittime ?? [];
  const labels = new Set(limits.map(({ label }) => label));
  return [...limits, ...(shop.happyhour ?? []).filter(({ label }) => !labels.has(label))];
}

export function windowOf(category: Pick<MenuCategory, 'limit' | 'happyhour'> | undefined, windows: readonly LimitTime[]) {
  const label = category?.happyhour || category?.limit;
  return label ? windows.find(window => window.label === label) : undefined;
}

/** "offDay" is closed because the window does not apply today; "unreadable" lacks its days or its times and limits nothing. */
export type WindowState = 'open' | 'closed' | 'offDay' | 'unreadable';

/** `day` is the shop's day (0 is Sunday), which is yesterday while its opening hours run past midnight. */
export function windowState({ day: days, daytxt, text }: LimitTime, now: WallClock, day = now.weekday): WindowState {
  if (typeof text !== 'string' || !text.includes('~')) return 'unreadable';
  const isOn = (weekday: number) => !days?.length || days.includes(dayNames[weekday]);
  if (days?.length) {
    const listed = isOn(day) || (runsOvernight(text) && isOn((day + 6) % 7));
    if (!daytxt || !listed) return 'offDay';
  } else if (daytxt && daytxt !== 'every day') {
    return 'unreadable';
  }
  // A listed day's window ends past its midnight, and does not open again on the next evening.
  const isOpen = (isInRange(text, now) && isOn(day)) || (isInRange(text, now, true) && isOn((now.weekday + 6) % 7));
  return isOpen ? 'open' : 'closed';
}

/** What its window means for a category now: one with a rate never closes it, and gives the rate while it is open. */
export function windowEffect(window: LimitTime | undefined, now: WallClock, day = now.weekday): { orderable: boolean; rate: number } {
  const state = window ? windowState(window, now, day) : 'unreadable';
  if (window?.rate) return { orderable: true, rate: state === 'open' ? window.rate : 0 };
  return { orderable: state === 'open' || state === 'unreadable', rate: 0 };
}
