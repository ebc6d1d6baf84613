/*
 * Sets up the data that the waitlist tests start from and reads back what they left. dinerWith()
 * builds a project with one shop and takes the entries from waiting() as its extra documents;
 * hostOn() and routeWith() supply the device and the route that a page needs. entriesIn() and
 * outboxOf() then list the stored entries and messages by their creation date.
 */
import { ActivatedRoute, convertToParamMap } from '@angular/router';
import { dayNames, type Shop, type SmsMessage, type WaitConfig, type WaitingEntry } from '#records';
import { deviceOn, type Prepared, projectWith, type TestProject } from '#testing';

/**
 * Gives each day of the week the same text, so a test does not depend on the weekday on which it
 * runs.
 */
export const hours = (text: string) => dayNames.map(day => ({ day, text }));

/** A shop that is always open, with its host, the link `qw` and the password 1234. Its business day began twelve hours ago. */
export function dinerWith(config: WaitConfig | null = {}, shop: Shop = {}, documents: Prepared = {}) {
  // With null the shop gets no waitconfig at all, as the spread below then adds nothing; an object
  // overrides single defaults.
  const waitconfig = config && { timeinterval: 10, customertype: 'family', waitable: true, SMSalertLevel: '2', ...config };
  // At 15 o'clock by the local clock, resettime is (15 + 12) % 24 = 3, half a day away.
  const times = { openhours: hours('AM 0:00~AM 12:00'), resettime: (new Date().getHours() + 12) % 24, timeZoneId: 'Australia/Brisbane' };
  return projectWith({
    'list/diner': { name: 'Test Diner', status: 6, uid: 'host', members: ['host'], ...times, ...(waitconfig && { waitconfig }), ...shop },
    'list/diner/private/codes': { password_manage: '1234' },
    'user/host': { shopkey: 'diner', shopname: 'Test Diner', shopowner: 'owner', accounttype: 'Business' },
    'qrlink/qw': { shopkey: 'diner', shopname: 'Test Diner', type: 'queuesystem-qr' },
    ...documents,
  });
}

/** Waiting parties with the numbers 1, 2 … under the ids "p1", "p2" … */
export const waiting = (count: number): Prepared =>
  Object.fromEntries(
    Array.from({ length: count }, (_, at) => [
      `waitinglist/p${at + 1}`,
      {
        shopkey: 'diner',
        shopName: 'Test Diner',
        number: at + 1,
        contact: `+6141234567${at}`,
        adults: 2,
        status: 'wait',
        createdate: new Date(Date.now() - (count - at) * 1000),
      },
    ]),
  );

export const hostOn = (project: TestProject) => deviceOn(project, { uid: 'host', session: true });

/**
 * Only the snapshot's paramMap exists here, so a page that subscribes to the route needs more than
 * this.
 */
export const routeWith = (params: Record<string, string>) => [
  { provide: ActivatedRoute, useValue: { snapshot: { paramMap: convertToParamMap(params) } } },
];

export const entriesIn = async ({ db }: TestProject) =>
  (await db.list<WaitingEntry>({ collection: 'waitinglist', orderBy: ['createdate'] })).map(({ data }) => data);

export async function outboxOf({ cloud, db }: TestProject) {
  // A list read before the runner is idle could miss messages that are still to be written.
  await cloud.runner.idle();
  return (await db.list<SmsMessage>({ collection: 'sms', orderBy: ['createdDate'] })).map(({ data }) => data);
}
