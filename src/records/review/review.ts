import { DAY_MS } from '../durations';
import type { ImageRef } from '../image';
import { collectionPath, docIn } from '../paths';
import { type Stamp, type StoredTime, toDate } from '../stamp';
import type { TipRecord } from './tip';

/** What people can report and administrators can block: a review, or the reply to it. */
export interface Moderated {
  /** The users who reported it. */
  report?: string[];
  /** When it is blocked, the role of whoever blocked it. */
  disabled?: string | false;
}

/** `review/{id}`. Reviews of drivers share the collection, and have no `shopkey`. */
export interface Review extends Moderated {
  reviewtype?: 'shop' | 'driver';
  orderkey?: string;
  orderdate?: Stamp;
  /** The distinct item names of the order. */
  ordereditem?: string[];
  shopkey?: string;
  shopname?: string;
  uid?: string;
  /** The author's name at the time of posting. Everybody can read reviews of shops, so there it is masked; older ones may hold it whole. */
  username?: string | null;
  /** 1 to 5. */
  shopRating?: number;
  shopReview?: string;
  shopTip?: TipRecord;
  shopFeedbackDate?: Stamp;
  /** Photos and their thumbnails, position by position. */
  shopImg?: ImageRef[];
  shopImgthumb?: ImageRef[];
  /** The author's last edit, and the text before it. */
  updateDate?: Stamp;
  shopReviewWas?: string;
  shopReply?: Reply | null;

  /** The driver's uid. */
  driverkey?: string;
  drivername?: string | null;
  driverRating?: number;
  driverReview?: string;
  driverTip?: TipRecord;
  driverFeedbackDate?: Stamp;
}

export const reviewsPath = collectionPath<Review>('review');
export const reviewPath = (id: string) => docIn(reviewsPath, id);

export interface Reply extends Moderated {
  comment?: string;
  uid?: string;
  /** Its last save. */
  createdDate?: Stamp;
}

const EDITABLE_MS = 14 * DAY_MS;
const TOLERATED_REPORTS = 5;

/** A review counts from its posting, a reply from its last save. */
export function isEditable(since: StoredTime | undefined, now: Date): boolean {
  const date = toDate(since);
  return !!date && now.getTime() - date.getTime() <= EDITABLE_MS;
}

/** Why its text is not shown, if it is not. */
export function withheld({ disabled, report }: Moderated): 'blocked' | 'reported' | undefined {
  if (disabled) return 'blocked';
  return (report?.length ?? 0) > TOLERATED_REPORTS ? 'reported' : undefined;
}
