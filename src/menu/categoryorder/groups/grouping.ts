import { type GroupCategory, slugOf } from '#records';
import type { Notice } from '#ui';
import { moveWithin } from '#ui/editing';
import type { Categories } from '../categories';
import type { CategoryEntry } from '../entries';
import { managerMessages } from '../messages';
import { countGroups, type Member, newGroup, renameGroup, setMembership } from './group-rules';

interface Ticked {
  detail: { checked: boolean };
}

/** The groups of the categories, the switches that show them, and the group that is being edited. */
export class Grouping {
  private readonly messages = managerMessages();

  /** Groups are shown to staff. */
  groupfunc?: boolean;
  /** Groups are shown to customers. */
  groupfunc_client?: boolean;
  /** Switches that were set by hand; a late answer of the database does not set them back. */
  readonly touched = new Set<'groupfunc' | 'groupfunc_client'>();
  useFlexGroupCat?: boolean;
  plateitem?: boolean;

  groups: GroupCategory[] = [];
  selectedGroup?: GroupCategory;
  /** The groups of the "Plate Item" row. */
  readonly plateRow = { groupCate: [] as GroupCategory[] };
  buffetToast?: Notice;

  constructor(
    private readonly categories: Categories,
    private readonly removeImage: () => Promise<void>,
  ) {}

  private get everyMember(): Member[] {
    return [...this.categories.everyEntry, this.plateRow];
  }

  switchGrouping(which: 'groupfunc' | 'groupfunc_client', on: boolean) {
    this[which] = on;
    this.touched.add(which);
    if (which === 'groupfunc') this.addBasicGroup();
  }

  addBasicGroup() {
    if (this.categories.loading || this.groups.length) return;
    this.selectedGroup = { ...newGroup('Group 1', []), img: null, imgthumb: null };
    this.groups = [this.selectedGroup];
  }

  selectGroupCat = (group: GroupCategory) => (this.selectedGroup = group);

  async newGroupCat() {
    const typed = await this.messages.form({
      header: 'Enter new group name',
      fields: { groupname: { placeholder: 'Group Name' } },
      buttons: ['Cancel', 'Add'],
      check: ({ groupname }) => this.nameCheck(groupname),
    });
    const name = typed?.values.groupname.trim();
    if (!name) return;
    this.selectedGroup = newGroup(name, this.groups);
    this.groups.push(this.selectedGroup);
  }

  /** A name that was typed is taken whichever way the dialog goes on. */
  async editGroupCat(picker?: { click(): void }) {
    const group = this.selectedGroup;
    if (!group) return;
    const typed = await this.messages.form({
      header: 'Edit this group',
      fields: { groupname: { placeholder: 'Group Name', value: group.name } },
      buttons: ['Cancel', group.img || group.imgthumb ? 'Delete image' : 'Add an image', 'Done'],
      check: ({ groupname }) => this.nameCheck(groupname, group),
    });
    if (!typed) return;
    const name = typed.values.groupname.trim();
    if (name) renameGroup(group, name, this.everyMember);
    if (typed.button === 'Add an image') picker?.click();
    if (typed.button === 'Delete image') await this.removeImage();
  }

  private nameCheck(typed: string, own?: GroupCategory) {
    return this.groups.some(group => group !== own && group.slug === slugOf(typed)) ? 'Already exist' : undefined;
  }

  moveGroupCat(direction: 'left' | 'right') {
    if (!this.selectedGroup) return;
    const from = this.groups.indexOf(this.selectedGroup);
    const to = from + (direction === 'left' ? -1 : 1);
    if (this.groups[to]) moveWithin(this.groups, from, to);
    else this.messages.toast(`${direction === 'left' ? 'First' : 'Last'} of the group categories`);
  }

  toggleHideGroupCat() {
    const group = this.selectedGroup;
    if (!group) return;
    group.hide = !group.hide;
    if (!group.hide && group.flexGroupCat) group.flexGroupCat = null;
    this.messages.toast(`${group.name} is ${group.hide ? 'hide' : 'show'} to customers.`);
  }

  async selectBuffetGroup() {
    this.buffetToast?.dismiss();
    const group = this.selectedGroup;
    if (!group) return;
    const setting = await this.messages.sheet({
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
    this.buffetToast = this.messages.toast(message, { button: 'Okay', duration: 0 });
  }

  /** The group before the removed one is selected next. */
  async groupCatAction() {
    const group = this.selectedGroup;
    if (!group) return;
    if (!(await this.messages.sheet({ header: group.name, buttons: [{ text: 'Remove Group', role: 'destructive' }, 'Cancel'] }))) return;
    for (const member of this.everyMember) setMembership(member, group, false);
    const at = this.groups.indexOf(group);
    this.groups = this.groups.filter(other => other !== group);
    this.selectedGroup = this.groups[Math.max(at - 1, 0)];
  }

  toGroupCat = (event: Ticked, entry: CategoryEntry) => this.tick(entry, event.detail.checked);
  toGroupCatPlate = (event: Ticked) => this.tick(this.plateRow, event.detail.checked);

  private tick(member: Member, checked: boolean) {
    this.addBasicGroup();
    if (this.selectedGroup) setMembership(member, this.selectedGroup, checked);
    this.countGroupCate();
  }

  countGroupCate() {
    countGroups(this.groups, this.plateitem ? this.everyMember : this.categories.everyEntry);
  }
}
