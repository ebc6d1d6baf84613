import { inject, Injectable } from '@angular/core';
import { arrayUnion, Database, serverTime } from '#platform';
import { FileStore } from '#platform/files';
import { type RatingSummary, shopPath } from '#records';
import { type Moderated, type Review, reviewPath, reviewsPath, withoutRating } from '#records/review';
import type { Posting } from './review-entry';

const fieldOf = (kind: Posting, field: keyof Moderated) => (kind === 'review' ? field : `shopReply.${field}`);
const storedPosting = (review: Review | undefined, kind: Posting) => (kind === 'review' ? review : review?.shopReply);

/** Reads and changes stored reviews. A change to something that was removed meanwhile writes nothing and answers undefined. */
@Injectable({ providedIn: 'root' })
export class ReviewStore {
  private readonly db = inject(Database);
  private readonly files = inject(FileStore);

  newest(shopkey: string, limit: number) {
    const where = [['shopkey', '==', shopkey]] as const;
    return this.db.list({ collection: reviewsPath, where, orderBy: [['shopFeedbackDate', 'desc']], limit });
  }

  rewrite(reviewkey: string, shopReview: string, updateDate: Date) {
    return this.db.transaction(async transaction => {
      const review = await transaction.get(reviewPath(reviewkey));
      if (!review) return undefined;
      const shopReviewWas = review.shopReview ?? '';
      // Saved twice, the new text would take the place of the old one too.
      if (shopReviewWas !== shopReview) transaction.update(reviewPath(reviewkey), { shopReview, shopReviewWas, updateDate });
      return true;
    });
  }

  /** Reports and a block of the reply stay. */
  reply(reviewkey: string, comment: string, uid: string) {
    return this.db.update(reviewPath(reviewkey), {
      'shopReply.comment': comment,
      'shopReply.uid': uid,
      'shopReply.createdDate': serverTime(),
    });
  }

  /** Answers who had reported it before. */
  async report(reviewkey: string, kind: Posting, uid: string): Promise<string[] | undefined> {
    const posting = storedPosting(await this.db.get(reviewPath(reviewkey)), kind);
    if (!posting) return undefined;
    const before = posting.report ?? [];
    if (!before.includes(uid)) await this.db.update(reviewPath(reviewkey), { [fieldOf(kind, 'report')]: arrayUnion(uid) });
    return before;
  }

  block(reviewkey: string, kind: Posting, disabled: string | false) {
    return this.db.transaction(async transaction => {
      if (!storedPosting(await transaction.get(reviewPath(reviewkey)), kind)) return undefined;
      transaction.update(reviewPath(reviewkey), { [fieldOf(kind, 'disabled')]: disabled });
      return true;
    });
  }

  removeReply(reviewkey: string) {
    return this.db.update(reviewPath(reviewkey), { shopReply: null });
  }

  /** Review and rating go together and only once, however many remove it; the photos follow. Answers the summary that is left. */
  async remove(reviewkey: string, shopkey: string): Promise<RatingSummary | undefined> {
    const { review, reviews } = await this.db.transaction(async transaction => {
      const [review, shop] = await Promise.all([transaction.get(reviewPath(reviewkey)), transaction.get(shopPath(shopkey))]);
      if (!review) return { reviews: shop?.reviews };
      const reviews = withoutRating(shop?.reviews, review.shopRating ?? 0);
      transaction.delete(reviewPath(reviewkey));
      transaction.update(shopPath(shopkey), { reviews });
      return { review, reviews };
    });
    if (review) this.removeAllimage(review);
    return reviews;
  }

  /** A review can name any file as its photo, and an administrator can delete any: only its author's own go. */
  private removeAllimage({ uid, shopImg, shopImgthumb }: Review) {
    for (const photo of [shopImg, shopImgthumb].flat()) {
      if (uid && photo?.path)
        this.files.deleteOwnedBy({ uid }, photo.path).catch(() => console.warn('Error deleting stored file', photo.path));
    }
  }
}
