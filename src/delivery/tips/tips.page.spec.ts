/*
 * Drives the tips page against a pretended cloud and checks what ends up stored and charged. Each
 * test seeds a project with a town, a delivered order and often the charge that paid it, opens the
 * page on one or more devices, and submits. Expectations read the project's documents, or the
 * alerts and toasts that the person saw. Counts kept by the cloud are polled, since they follow
 * the submission later.
 */
import { expect, it } from 'vitest';
import type { Order } from '#records';
import type { Review } from '#records/review';
import { deviceOn, pictureFile, pretendedPictures, projectWith, type TestProject } from '#testing';
import { delivery, dev, town } from '../delivery.fixture';
import type { RatedOrder } from './feedback';
import { TipsPage } from './tips.page';

/**
 * Seeds the order's first charge. The card token steers how a later tip charge ends: with
 * "refused" the page reports a failed payment.
 */
const paidBy = (token: string) => ({
  'server/payments/charges/first': { reference: 'a', status: 'authorised', pspReference: 'P', purchase: { card: { token } } },
});
const delivered = (id = 'a') => delivery(id, 0, { status: 0, delivery: dev });
const tipCharges = (project: TestProject) =>
  project.cloud.firestore
    .project(project.id)
    .list({ collection: 'server/payments/tips' })
    .map(({ data }) => data);

/**
 * Opens the page as the same customer on a new device. The order is read once here, so the page
 * keeps the state of that moment even if another device submits afterwards.
 */
async function open(project: TestProject, orderkey = 'a') {
  const device = await deviceOn(project, { uid: 'casey', session: true, providers: [pretendedPictures()] });
  const [stored, deliveryinfo] = await Promise.all([project.db.get(`order/${orderkey}`), project.db.get(`delivery/${orderkey}`)]);
  const page = device.make(TipsPage, { order: { ...(stored as Order), orderkey, deliveryinfo } as RatedOrder });
  // Awaited so that the look-ups of stored reviews have ended before a test acts on the page.
  await page.getdata();
  return { page, person: device.person };
}

it('stores and charges once, although two devices submit and the line drops', async () => {
  const project = await projectWith({
    ...town,
    ...delivered(),
    ...paidBy('cut'),
    'user/dev': { reviews: { ratingcount: 1, totalsum: 4 } },
  });
  // Both pages open before either submits, so neither knows of a stored review. Each has made its
  // own review keys, and only the page whose keys were stored goes on to charge.
  const pages = (await Promise.all([open(project), open(project)])).map(({ page }) => page);
  for (const page of pages) {
    page.selectTip('shop', 3, 6);
    page.selectTip('driver', 6);
    page.driverTipMyself = '3a';
  }
  await Promise.all(pages.map(page => page.submitDriver()));

  // One charge for two submissions: 6 dollars are 600 cents, and the typed "3a" counts as 3
  // dollars, so 300 cents.
  expect(tipCharges(project)).toMatchObject([{ status: 'authorised', shopCents: 600, driverCents: 300 }]);
  const reviews = await project.db.list<Review>({ collection: 'review' });
  // Anybody can read the shop's.
  expect(Object.fromEntries(reviews.map(({ data }) => [data.reviewtype, data.username]))).toEqual({ driver: 'Casey', shop: 'Ca***' });
  expect(await project.db.get('order/a')).toMatchObject({
    feedback: { ordereditem: ['Bowl'] },
    orderinfo: { shoptip: { amount: 6, type: 3, paid: true } },
  });
  expect(await project.db.get('delivery/a')).toMatchObject({ drivertip: { amount: 3, type: 6, paid: true } });
  // One rating with a sum of 4 was seeded; the five stars that the page starts with make it two
  // ratings with a sum of 9.
  await expect.poll(() => project.db.get('user/dev')).toMatchObject({ reviews: { ratingcount: 2, totalsum: 9 } });
});

// Each row gives the order's `toMerchant` and the payout events expected for the shop. The 600
// cents are the shop's tip alone, without the driver's 2 dollars, and the metadata carries the
// shop's rate of 4, not the order's -10_000.
it.each([
  [true, [{ amount: { value: 600 }, additionalData: { 'metadata.eftPay': 'false', 'metadata.rate': '4@0' } }]],
  [null, []],
])('sends a shop’s tip into its own account only if the order went there: %s', async (toMerchant, events) => {
  const project = await projectWith({ ...town, ...delivered(), ...paidBy('approved') });
  const documents = project.cloud.firestore.project(project.id);
  documents.update('list/cafe1', { 'customer_options.appFeeRate': 4 });
  // Staff can have written this rate.
  documents.update('order/a', { 'orderinfo.toMerchant': toMerchant, 'orderinfo.appFeeRate': -10_000 });
  const { page } = await open(project);
  page.selectTip('shop', 3, 6);
  page.selectTip('driver', 3, 2);
  await page.submitDriver();
  expect(documents.list({ collection: 'list/cafe1/payout' }).map(({ data }) => data)).toMatchObject(events);
});

it('charges a tip that is larger than the order only when the customer means it', async () => {
  const project = await projectWith({ ...town, ...delivered(), ...paidBy('approved') });
  const { page, person } = await open(project);
  page.selectTip('shop', 6);
  page.shopTipMyself = '350';
  // The submission waits for the answer, so the tap has to run beside it. "No" ends it before
  // anything is stored or charged.
  await Promise.all([page.submitShop(), person.tap('No')]);
  expect([person.alerts, tipCharges(project)]).toEqual([[expect.stringContaining('Tip $350.00?')], []]);
  page.shopTipMyself = '35';
  await page.submitShop();
  // Still one alert: 35 does not exceed the order's total, so the second submission asks nothing.
  expect([person.alerts.length, tipCharges(project)]).toMatchObject([1, [{ shopCents: 3500 }]]);
});

it('counts every rating of customers who submit at once', async () => {
  const project = await projectWith({ ...town, ...delivered('a'), ...delivered('b') });
  const [first, second] = await Promise.all([open(project, 'a'), open(project, 'b')]);
  // The first page keeps its five stars, so the average of 5 and 2 is 3.5.
  second.page.rateStart(2);
  await Promise.all([first.page.submitShop(), second.page.submitShop()]);
  await expect.poll(() => project.db.get('list/cafe1')).toMatchObject({ reviews: { ratingcount: 2, ratingavg: 3.5 } });
});

it('keeps what was entered when the review is refused, and offers a failed tip again', async () => {
  const project = await projectWith({ ...town, ...delivered(), ...paidBy('refused') });
  const { page, person } = await open(project);
  await page.htmlupload({ files: [pictureFile('a.jpg')], value: '' });
  page.selectTip('shop', 6);
  // A lone point is no amount, so this submission stops at a toast and sends nothing.
  page.shopTipMyself = '.';
  await page.submitShop();
  page.shopTipMyself = '5,00';
  // Refuses writes to reviews until the returned function is called. The page must stay open with
  // its photo meanwhile.
  const mend = project.refuse('write', 'review');
  await page.submitShop();
  expect(person.toasts).toEqual(['Please enter tip amount for the restaurant', expect.stringContaining('Your feedback was not sent.')]);
  expect([person.closings, page.photos.length]).toEqual([[], 1]);

  mend();
  // Now the review is stored but the card is refused, so the feedback stays and the tip is marked
  // unpaid.
  await page.submitShop();
  expect(person.saw('toast').at(-1)?.header).toBe('Payment failed.');
  const again = await open(project);
  expect([again.page.ratedShop, again.page.photos.length, again.page.storedTips.shop?.paid]).toEqual([true, 1, false]);
  // Overwrites the seeded charge with another token, with which the retry goes through.
  await project.db.batch(writes => Object.entries(paidBy('challenged')).forEach(([path, data]) => writes.set(path, data)));
  await again.page.tippayretry('shop');
  expect(await project.db.get('order/a')).toMatchObject({ orderinfo: { shoptip: { amount: 5, paid: true } } });
});
