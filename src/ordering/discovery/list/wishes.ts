import { serverTime } from '#platform';
import { slugOf } from '#records';
import { wishstoresPath } from '#records/account';
import { searchesOfCustomers } from '#records/shop-search';
import { tellFailure, tellIfQueued } from '#ui';
import type { ListPage } from './list.page';
import { listedShops, WIDEST } from './listed-shop';

/** The restaurant may be there already, only out of range. */
export async function checkShopExist(page: ListPage) {
  const { held, db } = page;
  const queries = searchesOfCustomers(slugOf(page.storeinfo));
  const found = await held.latest('matches', Promise.all(queries.map(query => db.list(query)))).catch(error => {
    console.warn('No shop of that name could be looked for.', error);
    return [];
  });
  page.maybelist = listedShops(found.flat(), page.point, new Date()).filter(({ distance = Infinity }) => distance < WIDEST.km);
}

export async function sendstore(page: ListPage) {
  const { gv, db, messages, storeinfo, searchtype } = page;
  if (page.sending || !storeinfo.trim()) return;
  if (gv.contactWaitMs()) return page.presentToast('Too many submition in short time.\nPlease try it later.');

  page.sending = true;
  try {
    const place = { lat: page.curlat ?? null, lng: page.curlng ?? null, address: page.address ?? null };
    const { outcome } = await db.add(wishstoresPath, {
      uid: gv.user?.uid ?? null,
      searchtype,
      storeinfo,
      ...place,
      createdDate: serverTime(),
    });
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
