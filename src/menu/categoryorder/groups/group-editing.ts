import { type GroupCategory, slugOf } from '#records';
import { moveWithin } from '#ui/editing';
import type { CategoryorderComponent } from '../categoryorder.component';
import { type Member, newGroup, renameGroup, setMembership } from './group-rules';

const everyMember = (manager: CategoryorderComponent): Member[] => [...manager.everyEntry, manager.plateRow];

function nameCheck(manager: CategoryorderComponent, typed: string, own?: GroupCategory) {
  return manager.groups.some(group => group !== own && group.slug === slugOf(typed)) ? 'Already exist' : undefined;
}

export function addBasicGroup(manager: CategoryorderComponent) {
  if (manager.loading || manager.groups.length) return;
  manager.selectedGroup = { ...newGroup('Group 1', []), img: null, imgthumb: null };
  manager.groups = [manager.selectedGroup];
}

export async function addGroup(manager: CategoryorderComponent) {
  const typed = await manager.messages.form({
    header: 'Enter new group name',
    fields: { groupname: { placeholder: 'Group Name' } },
    buttons: ['Cancel', 'Add'],
    check: ({ groupname }) => nameCheck(manager, groupname),
  });
  const name = typed?.values.groupname.trim();
  if (!name) return;
  manager.selectedGroup = newGroup(name, manager.groups);
  manager.groups.push(manager.selectedGroup);
}

/** A name that was typed is taken whichever way the dialog goes on. */
export async function editGroup(manager: CategoryorderComponent, group: GroupCategory, picker?: { click(): void }) {
  const typed = await manager.messages.form({
    header: 'Edit this group',
    fields: { groupname: { placeholder: 'Group Name', value: group.name } },
    buttons: ['Cancel', group.img || group.imgthumb ? 'Delete image' : 'Add an image', 'Done'],
    check: ({ groupname }) => nameCheck(manager, groupname, group),
  });
  if (!typed) return;
  const name = typed.values.groupname.trim();
  if (name) renameGroup(group, name, everyMember(manager));
  manager.selectedGroup = group;
  if (typed.button === 'Add an image') picker?.click();
  if (typed.button === 'Delete image') await manager.removeGroupImage();
}

export function moveGroup(manager: CategoryorderComponent, direction: 'left' | 'right') {
  if (!manager.selectedGroup) return;
  const from = manager.groups.indexOf(manager.selectedGroup);
  const to = from + (direction === 'left' ? -1 : 1);
  if (manager.groups[to]) moveWithin(manager.groups, from, to);
  else manager.presentToast(`${direction === 'left' ? 'First' : 'Last'} of the group categories`);
}

export function toggleHidden(manager: CategoryorderComponent) {
  const group = manager.selectedGroup;
  if (!group) return;
  group.hide = !group.hide;
  if (!group.hide && group.flexGroupCat) group.flexGroupCat = null;
  manager.presentToast(`${group.name} is ${group.hide ? 'hide' : 'show'} to customers.`);
}

export async function chooseBuffetSetting(manager: CategoryorderComponent) {
  manager.buffetToast?.dismiss();
  const group = manager.selectedGroup;
  if (!group) return;
  const setting = await manager.messages.sheet({
    header: 'How category works with buffet table',
    buttons: [
      { text: 'Deselect', value: null },
      { text: 'Show in Buffet mode', value: true },
      { text: 'Hide in Buffet mode', value: false },
      'Cancel',
    ],
  });
  if (setting === null) group.flexGroupCat = null;
  if (typeof setting !== 'boolean') return;
  Object.assign(group, { flexGroupCat: setting, hide: setting });
  const message = `This category group is ${setting ? 'displayed' : 'hidden'} when buffet mode is enabled.`;
  manager.buffetToast = manager.messages.toast(message, { button: 'Okay', duration: 0 });
}

/** The group before the removed one is selected next. */
export async function offerRemoval(manager: CategoryorderComponent) {
  const group = manager.selectedGroup;
  if (!group) return;
  if (!(await manager.messages.sheet({ header: group.name, buttons: [{ text: 'Remove Group', role: 'destructive' }, 'Cancel'] }))) return;
  for (const member of everyMember(manager)) setMembership(member, group, false);
  const at = manager.groups.indexOf(group);
  manager.groups = manager.groups.filter(other => other !== group);
  manager.selectedGroup = manager.groups[Math.max(at - 1, 0)];
}

export function tick(manager: CategoryorderComponent, member: Member, checked: boolean) {
  addBasicGroup(manager);
  if (manager.selectedGroup) setMembership(member, manager.selectedGroup, checked);
  manager.countGroupCate();
}
