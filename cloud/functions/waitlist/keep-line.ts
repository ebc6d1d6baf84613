import { DAY_MS, docPath, isApproved, linePath, shopPath, type WaitingEntry, waitingListPath } from '#records';
import { entriesOf } from '#records/waitlist';
import { isId } from '../../input';
import type { Job, Resources, Trigger } from '../function';

/** Far more than a door sees in two days, and far less than a document holds. */
const MOST_PARTIES = 2500;
/** Anybody can have such a shop, and change its entries all day: each time, all parties are read. */
const MOST_BEFORE_APPROVAL = 100;

const filledPath = docPath<{ filledDate: Date }>('server/lines');
const lately = (now: Date) => ({ start: new Date(now.getTime() - 2 * DAY_MS), end: new Date(now.getTime() + DAY_MS) });

/** Keeps the list by which guests see the line without learning who stands in it. */
export const keepLine: Trigger<WaitingEntry> = {
  collection: waitingListPath,
  inTurn: 'shopkey',
  created: ({ after }, resources) => rewrite(after.shopkey, resources),
  changed: ({ after }, resources) => rewrite(after.shopkey, resources),
  deleted: ({ before }, resources) => rewrite(before.shopkey, resources),
};

/** Once, for the entries that were stored before there were lists. */
export const fillLines: Job = {
  schedule: { everyMinutes: 5 },
  async run(resources) {
    const { documents, now } = resources;
    if (await documents.get(filledPath)) return;
    const entries = await documents.list({ collection: waitingListPath, where: [['createdate', '>=', lately(now).start]] });
    for (const shopkey of new Set(entries.map(({ data }) => data.shopkey)))
      await rewrite(shopkey, resources).catch((error: unknown) => console.error(`The line of the shop ${shopkey} was not listed.`, error));
    if (entries.length) await documents.set(filledPath, { filledDate: now });
  },
};

/** Always from the entries themselves, so a run that was missed or comes late does no harm. */
async function rewrite(shopkey: string, { documents, now }: Resources) {
  if (!isId(shopkey)) return;
  await documents.transaction(async transaction => {
    const limit = isApproved(await transaction.get(shopPath(shopkey))) ? MOST_PARTIES : MOST_BEFORE_APPROVAL;
    const entries = await transaction.list({ ...entriesOf(shopkey, lately(now)), limit });
    const parties = entries.map(({ data: { number, status, createdate, confirmdate } }) => ({ number, status, createdate, confirmdate }));
    transaction.set(linePath(shopkey), { parties });
  });
}
