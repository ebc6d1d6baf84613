import { serverTime, within } from '#platform';
import { isEqual, type OpenHoursDay, shopPath, shopRolesPath, ShopStatus, userPath } from '#records';
import { withShopJoined } from '#records/members';
import { tellFailure, tellIfQueued } from '#ui';
import type { AddshopPage } from './addshop.page';
import { weekOf } from './hours';
import { changedFields, formFields, isShopEmail } from './shop-fields';

const PATIENCE_MS = 15_000;

export async function save(page: AddshopPage) {
  if (!page.isComplete || page.isSaving) return;
  if (isShopEmail(page.email.trim())) await saveprocess(page);
  else await page.messages.alert({ header: 'Email address error', message: 'Please double check the email address.', buttons: ['Ok'] });
}

async function saveprocess(page: AddshopPage) {
  page.isSaving = true;
  // Also a save that seems to have failed may have been stored.
  page.imageIsUnsaved = false;
  try {
    await (page.isNew ? createShop(page) : updateShop(page));
  } catch (error) {
    page.isSaving = false;
    return tellFailure(page.messages, 'The shop was not saved.', error);
  }
  page.gv.reloadlist = true;
  if (page.hasGone) return;
  await (page.fromregpage ? page.nav.navigateRoot(page.opener) : page.goback());
}

const signature = ({ gv: { user } }: AddshopPage) => ({
  lastupdate: serverTime(),
  lastupdateUser: { name: user?.name ?? null, uid: user?.uid ?? '' },
});

async function updateShop(page: AddshopPage) {
  const stored = page.stored ?? {};
  const status = page.status === (stored.status ?? ShopStatus.pending) ? undefined : page.status;
  const changes = { ...changedFields(formFields(page), stored), status, ...signature(page) };
  if (changes.openhours) changes.openhours = await weekWithEdits(page, weekOf(stored.openhours));
  tellIfQueued(page.messages, await page.db.update(shopPath(page.shopkey), changes), 'Update applied.');
}

/** The hours of the days that were not edited here are as they are stored now: another owner may have set them meanwhile. */
async function weekWithEdits({ db, shopkey, openhours }: AddshopPage, read: OpenHoursDay[]) {
  const shop = await db.current(shopPath(shopkey)).catch(() => undefined);
  const now = shop ? weekOf(shop.openhours) : read;
  return openhours.map((day, at) => (isEqual(day, read[at]) ? now[at] : day));
}

/** Shop, roles and owner in one commit. The form keeps its key, so a second try after a lost answer makes no second shop. */
async function createShop(page: AddshopPage) {
  const { db, shopkey, fromregpage } = page;
  const fields = { ...formFields(page), ...signature(page), lastorderTime: page.lastorderTime || undefined };
  const { uid } = fields.lastupdateUser;
  const creation = db.transaction(async transaction => {
    const [earlier, user] = await Promise.all([transaction.get(shopPath(shopkey)), transaction.get(userPath(uid))]);
    if (earlier) return transaction.update(shopPath(shopkey), fields);
    transaction.set(shopPath(shopkey), {
      ...fields,
      ...{ uid, members: [uid], status: ShopStatus.pending, createdDate: serverTime(), pricelevel: null, itemcount: 0, resettime: 0 },
      ...{ deliverable: true, takeawayable: true, dineinable: true },
      ...{ POS_options: {}, KDS_options: {}, addorder_option: {}, cart_option: {}, shop_options: {}, clienttablet_options: {} },
    });
    transaction.set(shopRolesPath(shopkey), { [uid]: 'owner' });
    transaction.merge(userPath(uid), withShopJoined(user ?? {}, { shopkey, shopname: fields.name, role: 'owner' }, { switching: true }));
  });
  await within(PATIENCE_MS, creation);
  page.messages.toast(fromregpage === 'adm' ? 'Shop added.' : fromregpage ? 'Your shop is uploaded.' : 'Added on the list.');
}
