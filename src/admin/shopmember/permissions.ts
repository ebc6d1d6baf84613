import { changedPermission, type MemberRecord, type PermissionChanges } from '#records/members';
import { whileShown } from '#ui';
import { dialogChanges, DIALOG_ORDER, type Flag, FLAGS, nextState, stateText } from './flags';
import type { ShopmemberPage } from './shopmember.page';

export function togglePermission(page: ShopmemberPage) {
  if (page.editPermission) return endPermissionMode(page);
  page.editPermission = true;
  // Not one of `Messages`, where it would give way to the next toast.
  const look = { kind: 'toast', position: 'top', color: 'danger', duration: 0 } as const;
  const toast = page.presenter.show({ ...look, message: 'Edit Permission', buttons: [{ text: 'Done' }] });
  void whileShown(page.held, 'permission mode', toast).closed.then(({ button }) => button === 0 && endPermissionMode(page));
}

export function endPermissionMode(page: ShopmemberPage) {
  page.held.release('permission mode');
  page.editPermission = false;
  page.permissionSettingup.clear();
}

export async function permissionToggle(page: ShopmemberPage, member: MemberRecord, flag: Flag) {
  if (!page.permissionSettingup.has(member.id)) return permisstionTurnedOn(page, member, flag);
  // A quick second tap may come before the card has been drawn again.
  const shown = page.members.find(({ id }) => id === member.id) ?? member;
  const changes = { [flag]: nextState(shown.shopPermission?.[flag]) };
  if ((await save(page, shown, changes)) && changes[flag]) permisstionTurnedOn(page, { ...member, shopPermission: { [flag]: true } }, flag);
}

function permisstionTurnedOn(page: ShopmemberPage, member: MemberRecord, flag: Flag) {
  const text = stateText(member, flag);
  if (text) page.presentToast(text);
}

export async function setPermission(page: ShopmemberPage, member: MemberRecord) {
  const ticked = await page.messages.chooseMany({
    header: 'Edit Permission',
    message: 'You can additionally set individual permission for this member.\nBasically, managers have all permissions like an owner.',
    options: DIALOG_ORDER.map(flag => ({ label: FLAGS[flag].inDialog, value: flag, checked: member.shopPermission?.[flag] })),
    ok: 'Confirm',
  });
  if (ticked) await save(page, member, dialogChanges(member.shopPermission, ticked));
}

function save(page: ShopmemberPage, { id, shopPermission }: MemberRecord, changes: PermissionChanges) {
  page.showAhead(id, { shopPermission: changedPermission(shopPermission, changes) });
  return page.change('The permission was not changed.', () => page.shopMembers.setPermission(page.key, id, changes));
}
