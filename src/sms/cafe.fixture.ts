/*
 * Sets up a small shop with three subscribers for the SMS tests, and drives the SMS page as its
 * owner would. A test builds a project with `cafeWith`, adding campaigns made by `campaign`, then
 * opens the page through `openSms` and acts with the helpers it returns. `textsOf` comes last, to
 * read what was sent.
 */
import { expect } from 'vitest';
import type { SmsCampaign } from '#records/campaign';
import { deviceOn, type Prepared, projectWith, type TestProject } from '#testing';
import type { Campaign } from './sms/dashboard/cards';
import { SmsPage } from './sms/sms.page';

export const [ANN, BEN, CAT] = ['+61400000001', '+61400000002', '+61400000003'];

/** A shop in Perth, where the tests are not. Ann and Ben are subscribed, Cat has opted out. */
export const cafeWith = (documents: Prepared = {}) =>
  projectWith({
    'list/cafe': {
      name: 'Test Cafe',
      status: 1,
      uid: 'owner',
      members: ['owner'],
      timeZoneId: 'Australia/Perth',
      testfeature: { smsMarketing: true },
    },
    'user/owner': { shopkey: 'cafe', shopname: 'Test Cafe', shopowner: 'owner', accounttype: 'Business' },
    'list/cafe/subscriber/ann': { contact: ANN, sbid: '10', subscribeStatus: true },
    'list/cafe/subscriber/ben': { contact: BEN, sbid: '1a', subscribeStatus: true },
    'list/cafe/subscriber/cat': { contact: CAT, sbid: '1f', subscribeStatus: false },
    ...documents,
  });

/**
 * The contacts go in as already deduplicated, so pass each number once: [ANN, BEN] gives a
 * `totalRecipient` of 2. `fields` is spread last and can therefore replace any default, the dates
 * included.
 */
export const campaign = (state: SmsCampaign['state'], contacts: string[], fields: object = {}) => ({
  state,
  show: true,
  from: 'Test Cafe',
  message: 'Free tea\nOptout:https://old.example/o/0000',
  timeToSendType: 'sendNow',
  recipientGroup: { 'All Subscribers': { contacts }, deduplicatedContacts: contacts },
  totalRecipient: contacts.length,
  createdDate: new Date(),
  lastModifiedDate: new Date(),
  ...fields,
});

/**
 * The uid has to match the shop's `uid` and `members` in `cafeWith`.
 */
export const ownerOn = (project: TestProject) => deviceOn(project, { uid: 'owner', session: true });

export async function openSms(project: TestProject) {
  const device = await ownerOn(project);
  const { person } = device;
  const page = device.make(SmsPage);
  await page.ngOnInit();
  const { campaigns, writing, sending } = page;
  // Waits for the campaigns to arrive. At least one must come to be in progress, or this poll
  // fails.
  await expect.poll(() => campaigns.inProgressMessage).not.toEqual([]);
  // Searches both lists anew at each call, so a card is still found after it has moved from one to
  // the other. An unknown id gives undefined, despite the cast.
  const card = (id: string) => [...campaigns.inProgressMessage, ...campaigns.completedMessage].find(card => card.id === id) as Campaign;
  // The sending and the tap run side by side, because the sending waits for the answer to its
  // question. A draft must exist by then.
  const send = () => Promise.all([sending.confirmSendMessage(writing.draft!), person.tap('Yes, Confirm')]);
  return { device, page, person, card, send };
}

/** What the carrier got, once the cloud has done its work. */
export async function textsOf({ cloud, id }: TestProject) {
  // Without this wait the list could be read before the texts were handed over.
  await cloud.runner.idle();
  return cloud.outbox.sms.list(id);
}
