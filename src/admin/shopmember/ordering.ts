import { shopPath } from '#records';
import { modal } from '#ui';
import type { ShopmemberPage } from './shopmember.page';

const reorderModal = modal(() => import('../reorder-member/reorder-member.page').then(m => m.ReorderMemberPage), {
  cssClass: 'panel_modal',
});

/** The hand order of those who are still members, then whoever has joined since `known` was read. Known ids without a card go. */
const reordered = (stored: string[], known: string[], byHand: string[]) => [
  ...byHand.filter(id => stored.includes(id)),
  ...stored.filter(id => !known.includes(id)),
];

export async function openReorderMember(page: ShopmemberPage) {
  const { db, members, membersOrdering, memberskey } = page;
  const { data, role } = await page.dialogs.open(page.held, reorderModal, { members, membersOrdering });
  if (role !== 'save' && role !== 'restore') return;

  const path = shopPath(page.key);
  const byHand = data?.members?.map(({ id }) => id) ?? [];
  page.followsOrdering = true;
  const isSaved = await page.change('The order was not saved.', () =>
    db.transaction(async transaction => {
      const stored = (await transaction.get(path))?.members ?? [];
      if (role === 'restore') transaction.update(path, { membersOrdering: 'permission' });
      else transaction.update(path, { members: reordered(stored, memberskey, byHand), membersOrdering: data?.membersOrdering });
    }),
  );
  if (isSaved && role === 'save') page.presentToast('Save reordered members.');
}
