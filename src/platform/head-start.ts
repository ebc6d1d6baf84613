import { doc, type DocumentSnapshot, onSnapshot } from 'firebase/firestore';
import { menuOf, type QrLink, qrLinkPath, shopPath } from '#records';
import { clientsOfThisDevice } from './cloud-clients';
import { toSdkQuery } from './database/query';

const ignore = () => undefined;
/** By then the slowest phone has the app, and its page asks for itself. */
const holdForAMinute = (end: () => void) => setTimeout(end, 60_000);

/**
 * Asks for a guest's menu while the phone still fetches the app. The SDK gives what a live query has brought to whoever asks for the same
 * again, at once. A page that is refused something hears of it when it asks.
 */
export function fetchMenuAhead(address: string) {
  const linkId = /^\/q\/([^/]+)/.exec(address)?.[1];
  const shownShop = /^\/home\/list\/shop\/([^/]+)/.exec(address)?.[1];
  if (!linkId && !shownShop) return;

  const client = clientsOfThisDevice().openMainDatabase();
  const follow = (path: string, next: (found: DocumentSnapshot) => void) => holdForAMinute(onSnapshot(doc(client, path), next, ignore));
  const followShop = (shopkey: string) => {
    // The larger answer first: the SDK sends one question after the other.
    holdForAMinute(onSnapshot(toSdkQuery(client, menuOf(shopkey)), ignore, ignore));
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
