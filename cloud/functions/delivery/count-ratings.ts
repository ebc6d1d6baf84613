/*
 * Adds a review's stars to a running sum when the key of that review first appears on an order.
 * Each of the two key fields gets its own transaction, which reads the review and a marker, lets a
 * helper add the rating and writes the marker last. A repeated run therefore finds the marker and
 * adds nothing.
 */
import { docPath, type Order, ordersPath, shopPath, userPath } from '#records';
import { type Review, reviewPath, withRating } from '#records/review';
import { isId } from '../../input';
import type { Transaction } from '../documents';
import type { Trigger } from '../function';

const countedPath = (reviewkey: string) => docPath<{ countedDate: Date }>('server/reviews/counted', reviewkey);

/** Counts the stars of a review that an order has just been given into its shop's summary or its driver's totals, once. */
export const countRatings: Trigger<Order> = {
  collection: ordersPath,
  async changed({ id, before, after }, { documents, now }) {
    for (const field of ['shopreviewkey', 'driverreviewkey'] as const) {
      const reviewkey = after.orderinfo?.[field];
      if (before.orderinfo?.[field] || !isId(reviewkey)) continue;
      await documents.transaction(async transaction => {
        const [review, counted] = await Promise.all([transaction.get(reviewPath(reviewkey)), transaction.get(countedPath(reviewkey))]);
        // An order that carries the key of another order's review counts nothing.
        if (review?.orderkey !== id || counted) return;
        await (review.reviewtype === 'driver' ? countForDriver : countForShop)(transaction, review);
        // Also set where the helper added nothing, so totals that begin later leave this review
        // out.
        transaction.set(countedPath(reviewkey), { countedDate: now });
      });
    }
  },
};

async function countForShop(transaction: Transaction, { shopkey, shopRating }: Review) {
  if (!isId(shopkey) || !shopRating) return;
  const shop = await transaction.get(shopPath(shopkey));
  if (shop) transaction.update(shopPath(shopkey), { reviews: withRating(shop.reviews, shopRating) });
}

/** Only for a driver whose totals the platform has begun. */
async function countForDriver(transaction: Transaction, { driverkey, driverRating }: Review) {
  if (!isId(driverkey) || !driverRating) return;
  const totals = (await transaction.get(userPath(driverkey)))?.reviews;
  if (!totals) return;
  // Dotted paths leave the other fields alone: 2 ratings with a sum of 9 and a new 4 give 3 and
  // 13.
  transaction.update(userPath(driverkey), {
    'reviews.ratingcount': (totals.ratingcount ?? 0) + 1,
    'reviews.totalsum': (totals.totalsum ?? 0) + driverRating,
  });
}
