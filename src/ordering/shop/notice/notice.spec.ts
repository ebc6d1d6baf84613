/*
 * Checks the notice from its stored fields to the dialog, and from the editors back to the
 * database, on a simulated cafe and phone. Most cases sign in as the owner through openedByOwner,
 * whose rewrite drives the plain editor as a person would. The assertions compare what is stored
 * with what the open page holds, since both must change together or not at all.
 */
import { expect, it } from 'vitest';
import type { Shop } from '#records';
import { user } from '#testing/records';
import { cafe, phoneOn, visit } from '../shop/shop.fixture';
import { NoticePage } from './notice.page';

async function openedByOwner(fields: Shop) {
  const project = await cafe({ ...fields, uid: 'owner' }, undefined, { 'user/owner': user({ shopkey: 'cafe1' }) });
  const device = await phoneOn(project, { uid: 'owner' });
  const page = await visit(device);
  const rewrite = async (text: string) => {
    // Not awaited yet: it ends only after the prompt is answered, so awaiting it here would wait
    // forever.
    const editing = page.notice.editShopnotice();
    await device.person.fill(text);
    await device.person.tap('Save');
    await editing;
  };
  return { project, device, page, rewrite };
}

// Plain text is escaped, so "<3" arrives as "&#60;3"; formatted text keeps its tags, and only its
// line break is turned into markup.
it.each([
  { fields: { notice: 'Pizza <3 $10\ntoday' }, shown: 'Pizza &#60;3 $10<br>today' },
  { fields: { notice: '', notice_form: '<b>Pizza</b>\ntoday' }, shown: '<b>Pizza</b><br />today' },
])('a due notice pops up as $shown', async ({ fields, shown }) => {
  const { device } = await openedByOwner({ ...fields, notice_autopopup: true });
  expect((await device.person.dialog()).inputs).toMatchObject({ notice: shown });
});

it('shows strangers no notice or description of a shop that waits for its approval, and its people theirs', async () => {
  const words = { notice_form: '<b>Your account is locked</b>', shortinfo: 'Get your money back' };
  const project = await cafe({ ...words, status: 0 }, undefined, {
    'user/owner': user({ shopkey: 'cafe1' }),
  });
  // Without a uid the visitor is a stranger, for whom both texts must come out empty.
  const shown = async (uid?: string) => {
    const { facts } = (await visit(await phoneOn(project, { uid }))).shop;
    return [facts.formnotice, facts.shortinfo];
  };
  expect([await shown(), await shown('owner')]).toEqual([['', ''], Object.values(words)]);
});

// An existing formatted notice takes the escaped text, emptying clears both fields, and a shop
// without a formatted notice does not gain one.
it.each([
  { before: '<b>Old</b>', typed: 'a <b> c', stored: { notice: 'a <b> c', notice_form: 'a &#60;b&#62; c' } },
  { before: '<b>Old</b>', typed: '', stored: { notice: '', notice_form: '' } },
  { before: '', typed: 'New', stored: { notice: 'New', notice_form: '' } },
])('the plain editor over "$before" stores $stored', async ({ before, typed, stored }) => {
  const { project, page, rewrite } = await openedByOwner({ notice: 'Old', notice_form: before });
  await rewrite(typed);
  expect(await project.db.get('list/cafe1')).toMatchObject(stored);
  expect([page.shop.facts.shopnotice, page.shop.facts.formnotice]).toEqual([stored.notice, stored.notice_form]);
});

it('a refused change leaves the notice and its tick as they were, and says so', async () => {
  const { project, device, page, rewrite } = await openedByOwner({ notice: 'Old' });
  project.refuse('write', 'list');
  await rewrite('New');
  // Made with the tick already on, as after a tap; the refusal must turn it off again.
  const modal = device.make(NoticePage, { key: 'cafe1', autoPopupNotice: true });
  await modal.toggleAutoPopup();
  expect([page.shop.facts.shopnotice, modal.autoPopupNotice]).toEqual(['Old', false]);
  // One toast for the text and one for the tick.
  expect(device.person.toasts).toEqual(Array(2).fill('The notice was not saved. The server refused the change.'));
});
