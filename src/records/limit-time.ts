import type { DayName } from './time-text';

/** An element of the shop's `limittime`: when a category can be ordered or, with a `rate`, when it is cheaper. */
export interface LimitTime {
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
