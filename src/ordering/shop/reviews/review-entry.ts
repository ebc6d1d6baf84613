import type { Doc } from '#platform';
import { timeAgo, toDate } from '#records';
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

export function reviewEntry({ id, data }: Doc<Review>, now: Date): ReviewEntry {
  return {
    ...data,
    reviewkey: id,
    shopRating: data.shopRating ?? 0,
    shopReview: data.shopReview ?? '',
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
