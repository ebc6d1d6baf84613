import { deviceKeys } from '#app';
import { serverTime, within } from '#platform';
import { changedFields, isPlatformStaff, mergedRecord, shopPath, shopRolesPath, type Shop, ShopStatus, userPath } from '#records';
import { withShopJoined } from '#records/members';
import { tellFailure, tellIfQueued } from '#ui';
import type { AddshopPage } from './addshop.page';
import { weekOf } from './hours';
import { formFields, isShopEmail } from './shop-fields';

const PATIENCE_MS = 15_000;
/** An empty field in place of a missing one is no change, and neither are other blanks. */
const WORDS = ['name', 'contact', 'email', 'shortinfo'] as const;
const NO_OPTIONS = { POS_options: {}, KDS_options: {}, addorder_option: {}, cart_option: {}, shop_options: {}, clienttablet_options: {} };

export async function save(page: AddshopPage) {
  if (!page.isComplete || page.isSaving) return;
  const objection = objectionTo(page);
  if (objection) await page.messages.alert({ ...objection, buttons: ['Ok'] });
  else await saveprocess(page);
}

function objectionTo(page: AddshopPage) {
  if (!mayHaveName(page))
    return { header: 'Shop name error', message: 'Please choose a name without "Servora" and without a phone number.' };
  if (!isShopEmail(page.email.trim())) return { header: 'Email address error', message: 'Please double check the email address.' };
  return undefined;
}

/** Mails and texts go out in a shop's name, so the access rules refuse these. A shop that has such a name already may keep it. */
const mayHaveName = ({ name, stored, gv: { user } }: AddshopPage) =>
  !(/servora/i.test(name) || /\d{8}/.test(name.replace(/[^\da-z]/gi, ''))) || name.trim() === stored?.name || isPlatformStaff(user);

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

/** Writes only what differs from the shop as it was read, so that changes made elsewhere meanwhile stay. */
async function updateShop(page: AddshopPage) {
  const stored = page.stored ?? {};
  const status = page.status === (stored.status ?? ShopStatus.pending) ? undefined : page.status;
  const isTyped = (field: (typeof WORDS)[number]) => page[field].trim() !== String(stored[field] ?? '').trim();
  const untouched = Object.fromEntries(WORDS.filter(field => !isTyped(field)).map(field => [field, undefined]));
  const changes = { ...changedFields<Shop>(stored, { ...formFields(page), ...untouched }), status, ...signature(page) };
  if (changes.openhours) changes.openhours = await mergedWeek(page);
  tellIfQueued(page.messages, await page.db.update(shopPath(page.shopkey), changes), 'Update applied.');
}

/** With what another owner has set for other days meanwhile. */
async function mergedWeek({ db, shopkey, openhours, stored }: AddshopPage) {
  const shop = await db.current(shopPath(shopkey)).catch(() => stored);
  const [read, now] = [stored, shop].map(shop => weekOf(shop?.openhours));
  return openhours.map((day, at) => mergedRecord(day, read[at], now[at]));
}

/** Shop, roles and owner in one commit. The form keeps its key, so a second try after a lost answer makes no second shop. */
async function createShop(page: AddshopPage) {
  const { db, shopkey, fromregpage } = page;
  const fields = { ...formFields(page), ...signature(page), lastorderTime: page.lastorderTime || undefined };
  const { uid } = fields.lastupdateUser;
  // All tills are often signed in alike. They would leave the shop that they work for, in the middle of its evening.
  page.staysInShop = !!page.gv.user?.shopkey && !!(await page.storage.get(deviceKeys.isShared));
  const creation = db.transaction(async transaction => {
    const [earlier, user] = await Promise.all([transaction.get(shopPath(shopkey)), transaction.get(userPath(uid))]);
    if (earlier) return transaction.update(shopPath(shopkey), fields);
    transaction.set(shopPath(shopkey), {
      ...fields,
      uid,
      members: [uid],
      status: ShopStatus.pending,
      createdDate: serverTime(),
      pricelevel: null,
      itemcount: 0,
      resettime: 0,
      deliverable: true,
      takeawayable: true,
      dineinable: true,
      ...NO_OPTIONS,
    });
    transaction.set(shopRolesPath(shopkey), { [uid]: 'owner' });
    const entry = { shopkey, shopname: fields.name, role: 'owner' } as const;
    transaction.merge(userPath(uid), withShopJoined(user ?? {}, entry, { switching: !page.staysInShop }));
  });
  await within(PATIENCE_MS, creation);
  if (page.staysInShop) page.messages.toast('Your shop is uploaded. To work in it, tap the picture beside your name.', { duration: 8000 });
  else page.messages.toast(fromregpage === 'adm' ? 'Shop added.' : fromregpage ? 'Your shop is uploaded.' : 'Added on the list.');
}
