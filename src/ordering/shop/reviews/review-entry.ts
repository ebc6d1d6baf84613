import type { Doc } from '#platform';
import { storedPicture } from '#platform/files';
import { type ImageRef, timeAgo, toDate } from '#records';
import type { Moderated, Reply, Review } from '#records/review';

export type Posting = 'review' | 'reply';

/** A review as the tab holds it. */
export interface ReviewEntry extends Omit<Review, 'shopReply'> {
  reviewkey: string;
  shopRating: number;
  shopReview: string;
  /** How long ago it was posted or last edited, as of its loading. */
  whenstring: string;
  /** The author is editing it. */
  editmodeToggle: boolean;
  shopReply: ReplyEntry;
}

interface ReplyEntry extends Moderated {
  comment: string;
  createdDate?: Date;
  whenstring: string;
  /** The reply is shown; while it is not, managers have its input. */
  showTrigger: boolean;
  /** It is being saved. */
  loading: boolean;
}

const timeForToday = (date: Date | undefined, now: Date) => (date ? timeAgo(date, now) : '');

const isText = (value: unknown) => typeof value === 'string';
const textOf = (value: unknown) => (isText(value) ? value : '');
const listOf = <T>(value: T[] | undefined): T[] => (Array.isArray(value) ? value.filter(each => each !== null) : []);
const photosOf = (photos: ImageRef[] | undefined) => listOf(photos).map(photo => ({ ...photo, url: storedPicture(photo.url) }));

/** A customer's device has written it, and the access rules do not look at its fields: one odd review must not blank the others. */
export function reviewEntry({ id, data }: Doc<Review>, now: Date): ReviewEntry {
  return {
    ...data,
    reviewkey: id,
    shopRating: data.shopRating ?? 0,
    shopReview: textOf(data.shopReview),
    username: textOf(data.username),
    ordereditem: listOf(data.ordereditem).filter(isText),
    shopImg: photosOf(data.shopImg),
    shopImgthumb: photosOf(data.shopImgthumb),
    report: listOf(data.report),
    whenstring: timeForToday(toDate(data.updateDate ?? data.shopFeedbackDate), now),
    editmodeToggle: false,
    shopReply: replyEntry(data.shopReply, now),
  };
}

export function replyEntry(
  reply: (Omit<Reply, 'createdDate'> & { createdDate?: Reply['createdDate'] | Date }) | null | undefined,
  now: Date,
): ReplyEntry {
  const createdDate = toDate(reply?.createdDate);
  const comment = reply?.comment ?? '';
  return { ...reply, comment, createdDate, whenstring: timeForToday(createdDate, now), showTrigger: !!comment, loading: false };
}

export const postingOf = (entry: ReviewEntry, kind: Posting): Moderated => (kind === 'review' ? entry : entry.shopReply);
