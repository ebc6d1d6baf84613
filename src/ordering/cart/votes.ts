import type { GlobalVarService } from '#app';
import type { Database } from '#platform';
import { collectionPath, docIn } from '#records';
import type { Messages } from '#ui';

/** Where a shop that takes no online orders yet counts who would like it to. */
export const votesOf = (shopkey: string) => collectionPath<{ vote?: number }>('list', shopkey, 'wannaOrderHere');

/** A person, or else the device, has one vote. Says `thanks` or sorry; true if the vote is stored or on its way. */
export async function castVote(screen: { gv: GlobalVarService; db: Database; messages: Messages }, shopkey: string, thanks: string) {
  const { gv, db, messages } = screen;
  const voter = gv.user?.uid ?? gv.tid;
  const cast =
    voter &&
    (await db.merge(docIn(votesOf(shopkey), voter), { vote: Date.now() }).catch(error => console.warn('The vote was not stored.', error)));
  messages.toast(cast ? thanks : 'Sorry, Please try later', { duration: 2500 });
  return !!cast;
}
