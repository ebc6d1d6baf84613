/*
 * Fills the restaurant with reviews by cycling through short lists of opinions and authors, newest
 * first. Each round stores the review's photos, then the review that refers to them, and adds its
 * rating to a running summary. The summary is written to the shop once, after the loop.
 */
import { DAY_MS, type RatingSummary } from '#records';
import { maskedName, type Review, withRating } from '#records/review';
import { flatWhite } from './pictures/drinks';
import { avocadoToast, cheeseburger, chips } from './pictures/food';
import { paint } from './pictures/shapes';
import { restaurant, type Seeding } from './seeding';

const COUNT = 25;

/**
 * Seven authors against six opinions: the same pairing would return only after 42 reviews, more
 * than `COUNT`.
 */
const authors = ['Charlotte', 'Minjun Kim', 'Oliver', 'Priya Nair', 'Tom', 'Amelia Wright', 'Jo'];

/**
 * `photosOf` counts in sixes and twelves, so its pictures fall on the first two opinions, whose
 * dishes they show. Another number of opinions would part photos from text.
 */
const opinions: (Pick<Review, 'shopRating' | 'shopReview' | 'ordereditem'> & { reply?: string })[] = [
  { shopRating: 5, shopReview: 'Best burger in West End, and it came in ten minutes.', ordereditem: ['Classic Cheeseburger', 'Chips'] },
  {
    shopRating: 4,
    shopReview:
      'We came on a Sunday morning with two children and a dog and were given a table on the patio straight away. Ordering from the ' +
      'table was easy, the coffee was excellent and the avocado toast generous. It does get loud inside after ten, so come early.',
    ordereditem: ['Avocado Toast', 'Flat White'],
    reply: 'Thank you! The patio is quietest before nine. See you all again soon.',
  },
  { shopRating: 5, shopReview: 'They remember how I take my coffee.', ordereditem: ['Flat White'] },
  {
    shopRating: 3,
    shopReview: 'Tasty, but the chips had gone soft by the time I got home.',
    ordereditem: ['Chips'],
    reply: 'Sorry about that. We have changed to vented boxes.',
  },
  { shopRating: 5, shopReview: '', ordereditem: ['Big Breakfast'] },
  { shopRating: 4, shopReview: 'Good value at lunch.', ordereditem: ['Laksa', 'Lemonade'] },
];

/** Each review owns its files: removing it deletes them. */
const photosOf = (position: number) => (position % 12 === 0 ? [cheeseburger, chips, flatWhite] : position % 6 === 1 ? [avocadoToast] : []);

/** Three pages of reviews of the restaurant, two days apart. The newest is the seeded customer's, so that it can be edited. */
export async function seedReviews(seeding: Seeding) {
  const { key: shopkey, name: shopname } = restaurant;
  let reviews: RatingSummary = {};

  for (let position = 0; position < COUNT; position++) {
    const id = `${shopkey}-${position + 1}`;
    // `reply` is taken out because it is stored as `shopReply`, with an author and a date, and not
    // as a field of its own.
    const { reply, ...opinion } = opinions[position % opinions.length];
    // Position 0 is 4.8 hours old and position 24 is 48.2 days old. The newest uses an opinion
    // without a reply, as a reply is dated a day later and would lie in the future.
    const posted = new Date(Date.now() - (2 * position + 0.2) * DAY_MS);
    const uid = position ? `reviewer${position}` : 'customer';
    const photos = await Promise.all(
      photosOf(position).map((shapes, at) => seeding.picture(`review/${id}-${at + 1}`, { ground: paint.cream, shapes }, { uid })),
    );
    seeding.documents.set(`review/${id}`, {
      ...opinion,
      reviewtype: 'shop',
      shopkey,
      shopname,
      uid,
      username: maskedName(authors[position % authors.length]),
      shopFeedbackDate: posted,
      shopImg: photos.map(({ img }) => img),
      shopImgthumb: photos.map(({ imgthumb }) => imgthumb),
      shopReply: reply && { comment: reply, uid: 'manager', createdDate: new Date(posted.getTime() + DAY_MS) },
    });
    // Has to count the same rating that was stored, or the shop's summary would disagree with its
    // reviews.
    reviews = withRating(reviews, opinion.shopRating ?? 0);
  }
  seeding.documents.update(`list/${shopkey}`, { reviews });
}
