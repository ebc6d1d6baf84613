/*
 * Exercises the review list against a simulated project: paging, odd data, editing, replies,
 * reports, blocking and removal. The reviewed helper stores a cafe with its reviews, and listFor
 * opens it on a phone as a given person and loads the first page. A test may open several lists on
 * one project, to let people act at once or to see what a later visit loads. Results are checked
 * both in the list's own entries and in the stored review, because the two are changed separately.
 */
import { expect, it } from 'vitest';
import { type Review, withRating } from '#records/review';
import { stamp, type TestProject, user } from '#testing';
import { cafe, phoneOn, visit } from '../shop/shop.fixture';
import { ReviewList } from './review-list';
import { ReviewStore } from './review-store';

/**
 * A day has 86,400,000 milliseconds.
 */
const daysAgo = (days: number) => stamp(Date.now() - days * 86_400_000);

/** The cafe with these reviews, newest first, stored as `review/r0` and so on. */
function reviewed(...own: Review[]) {
  const usual = { shopkey: 'cafe1', uid: 'author', shopRating: 5, shopReview: 'Good' };
  // Steps of a tenth of a day keep the order: r1 is 2.4 hours older than r0. The review's own
  // fields come last, so they win over the usual ones, date included.
  const reviews = own.map((review, at) => ({ ...usual, shopFeedbackDate: daysAgo(at / 10), ...review }));
  // The summary is folded from the same ratings, so the shop's counts agree with its reviews from
  // the start.
  return cafe({ members: ['manager'], reviews: reviews.map(({ shopRating }) => shopRating).reduce(withRating, {}) }, undefined, {
    ...Object.fromEntries(reviews.map((review, at) => [`review/r${at}`, review])),
    'list/cafe1/private/roles': { manager: 'manager' },
    'user/manager': user({ shopkey: 'cafe1', shopowner: 'manager' }),
    'user/rival': user({ shopkey: 'other', shopowner: 'manager' }),
    'user/admin': user({ admin: true }),
    'user/author': user(),
  });
}

async function listFor(project: TestProject, uid?: string) {
  const device = await phoneOn(project, { uid });
  const list = new ReviewList((await visit(device)).shop, device.get(ReviewStore));
  await list.getReview();
  // This is the very object in the list, so what the list changes later can be read from it.
  return { list, device, person: device.person, first: list.shopFeedbackArr[0] };
}

const stored = (project: TestProject) => project.db.get<Review>('review/r0', { serverOnly: true });

it('lists ten more at a time, and a failed load loses neither list nor place', async () => {
  const project = await reviewed(...Array<Review>(25).fill({}));
  const { list, first } = await listFor(project);
  const state = () => [list.shopFeedbackArr.length, list.loadreviewcount];
  // The call returns the function that lifts the refusal again.
  const allow = project.refuse('read', 'review');
  await list.loadmore();
  expect(state()).toEqual([10, 10]);

  allow();
  await list.loadmore();
  expect(state()).toEqual([20, 20]);
  await list.loadmore();
  // The last page brings only five, but the place still moves on by ten.
  expect(state()).toEqual([25, 30]);
  // The same object, not an equal one: loading more must not rebuild entries that may be in the
  // middle of an edit.
  expect(list.shopFeedbackArr[0]).toBe(first);
});

it('lists a review whose fields are not what they should be beside the others', async () => {
  // It claims a huge length, and turning it into a string throws, because its toString cannot be
  // called.
  const odd = { length: 1e9, toString: 1 };
  // Typed as plain objects, so the wrong shapes compile.
  const reviews: object[] = [
    { username: odd, shopReview: odd, updateDate: { toDate: 1 }, report: 5 },
    { ordereditem: ['Latte', odd], shopImg: [null, { url: odd }], shopImgthumb: [{ url: odd }] },
    // Only a photo that was uploaded here: a foreign drawing could keep every guest's browser busy.
    { ordereditem: 'Latte', shopImg: ['/v0/b/p/o/a.png', 'https://a.example/a.svg', 'data:image/svg+xml,'].map(url => ({ url })) },
    { username: 'Ann', ordereditem: ['Mocha'] },
  ];
  const { list } = await listFor(await reviewed(...reviews));
  // Wrong text becomes empty, a wrong list becomes an empty one, and a null photo is dropped; a
  // photo with an unusable address stays, with an empty url.
  expect(list.shopFeedbackArr).toMatchObject([
    { username: '', shopReview: '', whenstring: '', report: [] },
    { ordereditem: ['Latte'], shopImg: [{ url: '' }], shopImgthumb: [{ url: '' }] },
    { ordereditem: [], shopImg: [{ url: '/v0/b/p/o/a.png' }, { url: '' }, { url: '' }] },
    { username: 'Ann', shopReview: 'Good', ordereditem: ['Mocha'] },
  ]);
});

it('an author edits for two weeks, and the text before is kept', async () => {
  // One day on either side of the limit of 14.
  const project = await reviewed({ shopFeedbackDate: daysAgo(13) }, { shopFeedbackDate: daysAgo(15) });
  const { list, person, first } = await listFor(project, 'author');
  list.shopFeedbackArr.forEach(entry => list.editreview(entry));
  expect(list.shopFeedbackArr).toMatchObject([{ editmodeToggle: true }, { editmodeToggle: false }]);
  expect(person.toasts).toEqual(['You cannot edit the review after 2 weeks since you posted']);

  // Saved twice at once: if the second took "Better" for the earlier text, shopReviewWas would
  // lose "Good".
  await Promise.all([list.doneeditreview(first, 'Better'), list.doneeditreview(first, 'Better')]);
  expect(await stored(project)).toMatchObject({ shopReview: 'Better', shopReviewWas: 'Good', updateDate: expect.anything() });
  expect(first).toMatchObject({ shopReview: 'Better', editmodeToggle: false });
});

it("a manager replies and edits the reply later; another shop's cannot", async () => {
  const project = await reviewed({ shopReply: null });
  const manager = await listFor(project, 'manager');
  await manager.list.submitreply(manager.first, 'Thanks');
  expect(manager.first.shopReply).toMatchObject({ comment: 'Thanks', whenstring: 'Just now', showTrigger: true });

  // A new visit, so the reply is read from the database and not from the entry that was just
  // changed.
  const later = await listFor(project, 'manager');
  later.list.editreply(later.first);
  expect(later.first.shopReply.showTrigger).toBe(false);
  await later.list.submitreply(later.first, 'Thank you');

  const rival = await listFor(project, 'rival');
  expect([manager.list.mayReply, rival.list.mayReply]).toEqual([true, false]);
  // Called in spite of mayReply, to show that the reply is turned away even then and that the
  // entry stops loading.
  await rival.list.submitreply(rival.first, 'Come to us');
  expect(rival.first.shopReply).toMatchObject({ comment: 'Thank you', loading: false });
  // The exact comparison also proves that the entry's display fields, such as showTrigger, are not
  // stored.
  expect((await stored(project))?.shopReply).toEqual({ comment: 'Thank you', uid: 'manager', createdDate: expect.anything() });
});

it('each person reports once, and a visitor changes nothing', async () => {
  const project = await reviewed({ shopReply: { comment: 'No', createdDate: stamp() } });
  const [one, other, visitor] = await Promise.all([listFor(project, 'admin'), listFor(project, 'manager'), listFor(project)]);
  // Two people report the same review at once, and neither uid may overwrite the other; their
  // order is left open.
  await Promise.all([one.list.reportreview(one.first), other.list.reportreview(other.first), other.list.reportreply(other.first)]);
  await one.list.reportreview(one.first);
  expect(one.person.toasts).toEqual(['Thank you for the report. It will be reviewed soon.', 'You have reported already.']);
  // Written past the list, straight to the database, so it is the access rules that must refuse.
  await expect(visitor.device.db.update('review/r0', { shopReview: 'Bad' })).rejects.toMatchObject({ code: 'permission-denied' });
  expect(await stored(project)).toMatchObject({ report: expect.arrayContaining(['admin', 'manager']), shopReply: { report: ['manager'] } });
});

it('an administrator blocks, unblocks, and removes a reply', async () => {
  const project = await reviewed({ shopReply: { comment: 'No', createdDate: stamp() } });
  const { list, person, first } = await listFor(project, 'admin');
  await list.blockcontent(first, 'review');
  await list.blockcontent(first, 'reply');
  expect(await stored(project)).toMatchObject({ disabled: 'admin', shopReply: { disabled: 'admin' } });

  // The same call as before now lifts the block: it stored the administrator's uid first and
  // stores false this time.
  await list.blockcontent(first, 'review');
  // The removal waits for the confirmation, so the tap has to run beside it; awaiting the removal
  // first would never end.
  await Promise.all([list.removereply('reply', first), person.tap('Confirm')]);
  expect(await stored(project)).toMatchObject({ disabled: false, shopReply: null });
  expect(first.shopReply).toMatchObject({ comment: '', showTrigger: false });
});

it('photos outlive a refused removal; removed by two at once, a review counts once and takes only its author’s files', async () => {
  // Three photos and their three small versions.
  const files = ['1', '2', '3', '1s', '2s', '3s'].map(name => ({ path: `review/${name}.png`, url: name }));
  const project = await reviewed(
    { uid: 'author', shopRating: 1, shopImg: files.slice(0, 3), shopImgthumb: files.slice(3) },
    {},
    { shopRating: 4 },
  );
  // Index 0 is falsy, so the first photo alone belongs to somebody else.
  const storedBy = (at: number) => ({ uid: at ? 'author' : 'somebody else' });
  await Promise.all(files.map(({ path }, at) => project.cloud.files.put(project.id, path, 'photo', 'image/png', storedBy(at))));
  const filesLeft = () => files.filter(({ path }) => project.cloud.files.get(project.id, path)).length;
  // Both load before anything is removed, so each still holds the review when they remove it
  // together.
  const admins = await Promise.all([listFor(project, 'admin'), listFor(project, 'admin')]);
  const remove = ({ list, first, person }: (typeof admins)[0]) => Promise.all([list.removereply('review', first), person.tap('Confirm')]);

  const allow = project.refuse('write', 'review');
  await remove(admins[0]);
  // The refused removal leaves all three reviews and all six files.
  expect([admins[0].list.shopFeedbackArr.length, filesLeft()]).toEqual([3, 6]);

  allow();
  await Promise.all(admins.map(remove));
  // Without the 1, the ratings 5 and 4 remain: (5 + 4) / 2 = 4.5. Subtracting the review twice
  // would leave a count of 1.
  const reviews = { ratingcount: 2, ratingavg: 4.5, ratingratio: { 5: { count: 1 }, 4: { count: 1 }, 1: { count: 0 } } };
  expect(await project.db.get('list/cafe1', { serverOnly: true })).toMatchObject({ reviews });
  for (const { list } of admins) expect([list.shopFeedbackArr.length, list.shop.facts.maxreviewcount]).toEqual([2, 2]);
  // Polled, since the files may still be disappearing when the removal has resolved.
  await expect.poll(filesLeft).toBe(1);
  expect(project.cloud.files.get(project.id, files[0].path)).toBeDefined();
});
