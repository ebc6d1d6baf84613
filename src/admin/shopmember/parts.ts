import { randomKey, type ShopPart } from '#records';
import { hasRoomForPart, type MemberRecord, newPartRefusal, TOO_MANY_PARTS } from '#records/members';
import type { ShopmemberPage } from './shopmember.page';

const NOT_SAVED = 'The part was not saved.';

export async function addpart(page: ShopmemberPage, part?: ShopPart) {
  const { shopMembers, key, partlist } = page;
  if (!part && !hasRoomForPart(partlist)) return page.presentToast(TOO_MANY_PARTS);
  const hiding = part && page.viewer.admin ? [part.hide ? 'Unhide (admin)' : 'Hide (admin)'] : [];
  const answer = await page.messages.form({
    header: part ? 'Edit Part' : 'New Part',
    message: "Please enter the name of divider\naccording to the store's structures\ne.g. part / section / group / team",
    fields: { title: { label: 'Title', placeholder: 'New Part', value: part?.title, attributes: { maxlength: 100 } } },
    buttons: ['Cancel', ...hiding, 'Confrm'],
  });
  if (!answer) return;
  if (part && answer.button !== 'Confrm') return changeParts(page, () => shopMembers.editPart(key, part.partkey, { hide: !part.hide }));

  const { title } = answer.values;
  if (!title.trim()) return;
  if (part) return changeParts(page, () => shopMembers.editPart(key, part.partkey, { title }));
  const refusal = newPartRefusal(partlist, title);
  if (refusal) page.presentToast(refusal);
  else await changeParts(page, () => shopMembers.addPart(key, { partkey: randomKey(), title }));
}

export async function setPart(page: ShopmemberPage, { id, shoppart }: MemberRecord) {
  if (!page.partlist.length) return page.presentToast('No part list. Please add it first');
  const parts = page.partlist
    .filter(part => !part.hide)
    .map(part => ({ text: part.title, value: part, role: part.partkey === shoppart?.partkey ? ('selected' as const) : undefined }));
  const releasing = shoppart ? [{ text: 'Release Part', value: null, role: 'destructive' as const }] : [];
  const chosen = await page.messages.sheet({ header: 'Select a part', buttons: [...parts, ...releasing, 'Cancel'] });
  if (typeof chosen !== 'object') return;
  page.showAhead(id, { shoppart: chosen });
  await page.change('The part was not changed.', () => page.shopMembers.setPart(page.key, id, chosen?.partkey ?? null));
}

export async function deletePart(page: ShopmemberPage, { partkey, title }: ShopPart) {
  const question = { header: 'Delete Part', subHeader: title, message: 'the part that set on member will be cleared.', ok: 'Delete' };
  if (await page.messages.confirm(question)) await changeParts(page, () => page.shopMembers.deletePart(page.key, partkey));
}

export const reorderPartlist = (page: ShopmemberPage, { partkey }: ShopPart, direction: 'up' | 'down') =>
  changeParts(page, () => page.shopMembers.movePart(page.key, partkey, direction));

async function changeParts(page: ShopmemberPage, write: () => Promise<unknown>) {
  page.loading = true;
  await page.change(NOT_SAVED, write);
}
