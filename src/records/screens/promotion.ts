import type { MenuItem } from '../menu-item';

interface PromotionMenu {
  id: string;
  /** The item as it was when it was put in. */
  data: MenuItem;
}

/** "PM 2:30" has the value "2:30". */
export interface TimeChoice {
  text: string;
  value: string;
}

/** An element of the shop's `promotionScreenArr`. */
export interface PromotionEntry {
  title: string;
  /** "usual" for the default entry, else the title's slug. */
  type: string;
  /** Needs no time and cannot be removed. */
  default?: boolean;
  /** The slider shows every entry at any hour. */
  time?: Record<'start' | '-' | 'end', TimeChoice> | null;
  /** "AM 11:30~PM 2:30" */
  timestr?: string;
  menus: PromotionMenu[];
}
