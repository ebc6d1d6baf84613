import {
  collectionPath,
  DAY_MS,
  docIn,
  docPath,
  isApproved,
  linePath,
  type Shop,
  shopPath,
  type WaitingEntry,
  waitingListPath,
} from '#records';
import { entriesOf } from '#records/waitlist';
import { isId } from '../../input';
import type { Documents } from '../documents';
import type { Job, Resources, Trigger } from '../function';

/** Far more than a door sees in two days, and far less than a document holds. */
const MOST_PARTIES = 2500;
/** Anybody can have a shop that is not approved. */
const MOST_BEFORE_APPROVAL = 100;

/** Each registration and each change of a party has the latest ones read. */
export const mostPartiesAt = (shop: Shop | undefined) => (isApproved(shop) ? MOST_PARTIES : MOST_BEFORE_APPROVAL);

const filledPath = docPath<{ filledDate: Date }>('server/lines');
/** A shop whose parties have changed since its line was written. */
const dueLinesPath = collectionPath<{ shopkey: string }>('server/lines/due');
const lately = (now: Date) => ({ start: new Date(now.getTime() - 2 * DAY_MS), end: new Date(now.getTime() + DAY_MS) });

/** Keeps the list by which guests see the line without learning who stands in it. */
export const keepLine: Trigger<WaitingEntry> = {
  collection: waitingListPath,
  created: ({ after }, { documents }) => noteLine(documents, after),
  changed: ({ after }, { documents }) => noteLine(documents, after),
  deleted: ({ before }, { documents }) => noteLine(documents, before),
};

/** However many parties change at once, their line is written once: each time, all are read. */
export const writeDueLines: Trigger<{ shopkey: string }> = {
  collection: dueLinesPath,
  inTurn: 'shopkey',
  created: ({ after }, resources) => rewrite(after.shopkey, resources),
};

async function noteLine(documents: Documents, { shopkey }: WaitingEntry) {
  if (!isId(shopkey)) return;
  const path = docIn(dueLinesPath, shopkey);
  if (!(await documents.get(path))) await documents.set(path, { shopkey });
}

/** For the lines whose writing has failed; and once, for the entries that were stored before there were lists. */
export const fillLines: Job = {
  schedule: { everyMinutes: 5 },
  async run(resources) {
    const { documents, now } = resources;
    const due = await documents.list({ collection: dueLinesPath, limit: 100 });
    for (const { data } of due) await rewrite(data.shopkey, resources).catch(() => undefined);
    if (await documents.get(filledPath)) return;
    const entries = await documents.list({ collection: waitingListPath, where: [['createdate', '>=', lately(now).start]] });
    for (const shopkey of new Set(entries.map(({ data }) => data.shopkey)))
      await rewrite(shopkey, resources).catch((error: unknown) => console.error(`The line of the shop ${shopkey} was not listed.`, error));
    if (entries.length) await documents.set(filledPath, { filledDate: now });
  },
};

/** Always from the entries themselves, so a run that was missed or comes late does no harm. The line stays due until the commit that does so. */
async function rewrite(shopkey: string, { documents, now }: Resources) {
  if (!isId(shopkey)) return;
  await documents.transaction(async transaction => {
    const limit = mostPartiesAt(await transaction.get(shopPath(shopkey)));
    const entries = await transaction.list({ ...entriesOf(shopkey, lately(now)), limit });
    const parties = entries.map(({ data: { number, status, createdate, confirmdate } }) => ({ number, status, createdate, confirmdate }));
    transaction.set(linePath(shopkey), { parties });
    transaction.delete(docIn(dueLinesPath, shopkey));
  });
}
