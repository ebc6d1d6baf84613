import { doc, type DocumentSnapshot, onSnapshot, type QuerySnapshot } from 'firebase/firestore';
import { menuOf, type QrLink, qrLinkPath, shopPath } from '#records';
import { clientsOfThisDevice } from './cloud-clients';
import { toSdkQuery } from './database/query';

const ignore = () => undefined;
/** With this option, a live query also tells that it has lost the server. */
const live = { includeMetadataChanges: true };

/** Follows for a minute: by then the slowest phone has the app, and its page asks for itself. */
function hold<S extends DocumentSnapshot | QuerySnapshot>(listen: (next: (found: S) => void) => () => void, next: (found: S) => void) {
  // The SDK would refuse whoever asks for the same as a query that has lost the server, even when the server is back.
  const end = listen(found => (found.metadata.fromCache ? end() : next(found)));
  setTimeout(end, 60_000);
}

/**
 * Asks for a guest's menu while the phone still fetches the app. The SDK gives what a live query has brought to whoever asks for the same
 * again, at once. A page that is refused something hears of it when it asks.
 */
export function fetchMenuAhead(address: string) {
  const linkId = /^\/q\/([^/]+)/.exec(address)?.[1];
  const shownShop = /^\/home\/list\/shop\/([^/]+)/.exec(address)?.[1];
  if (!linkId && !shownShop) return;

  const client = clientsOfThisDevice().openMainDatabase();
  const follow = (path: string, next: (found: DocumentSnapshot) => void) =>
    hold(heard => onSnapshot(doc(client, path), live, heard, ignore), next);
  const followShop = (shopkey: string) => {
    // The larger answer first: the SDK sends one question after the other.
    hold<QuerySnapshot>(heard => onSnapshot(toSdkQuery(client, menuOf(shopkey)), live, heard, ignore), ignore);
    follow(shopPath(shopkey), ignore);
  };
  if (shownShop) followShop(shownShop);
  if (!linkId) return;

  let shopkey: string | undefined;
  follow(qrLinkPath(linkId), link => {
    const found = (link.data() as QrLink | undefined)?.shopkey;
    if (found && found !== shopkey) followShop((shopkey = found));
  });
}
