import { serverTime } from '#platform';
import { collectionPath, shopsPath, slugOf, type Stamp } from '#records';
import { tellFailure, tellIfQueued } from '#ui';
import type { ListPage } from './list.page';
import { listedShops, WIDEST } from './listed-shop';

/** `wishstore/{id}`: a restaurant that a customer misses, and where they looked for it. */
interface WishStore {
  uid: string | null;
  searchtype?: string;
  storeinfo: string;
  lat: number | null;
  lng: number | null;
  address: string | null;
  createdDate: Stamp;
}

const wishesPath = collectionPath<WishStore>('wishstore');

/** The restaurant may be there already, only out of range. */
export async function checkShopExist(page: ListPage) {
  const { held, db } = page;
  const keyword = slugOf(page.storeinfo);
  const matches = keyword ? db.list({ collection: shopsPath, where: [['searchKeyword', 'array-contains', keyword]], limit: 200 }) : [];
  const found = await held.latest('matches', Promise.resolve(matches)).catch(error => {
    console.warn('No shop of that name could be looked for.', error);
    return [];
  });
  page.maybelist = listedShops(found, page.point, new Date()).filter(({ distance = Infinity }) => distance < WIDEST.km);
}

export async function sendstore(page: ListPage) {
  const { gv, db, messages, storeinfo, searchtype } = page;
  if (page.sending || !storeinfo.trim()) return;
  if (gv.isContactLimitSpent()) return page.presentToast('Too many submition in short time.\nPlease try it later.');

  page.sending = true;
  try {
    const place = { lat: page.curlat ?? null, lng: page.curlng ?? null, address: page.address ?? null };
    const { outcome } = await db.add(wishesPath, { uid: gv.user?.uid ?? null, searchtype, storeinfo, ...place, createdDate: serverTime() });
    gv.setcontactlimit();
    tellIfQueued(messages, outcome, 'Store Submitted. Thank you.');
    page.storeinfo = '';
    await checkShopExist(page);
  } catch (error) {
    tellFailure(messages, 'The request was not sent.', error);
  } finally {
    page.sending = false;
  }
}
