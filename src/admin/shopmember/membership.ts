import { inject } from '@angular/core';
import type { ShopRole } from '#records';
import { type FoundPerson, type MemberRecord, type PersonSearch, searchedNumber } from '#records/members';
import type { Messages } from '#ui';
import { ShopMembers, tellMembersFailure } from '../shop-members';
import type { Permissions } from './permissions';
import type { Team } from './team';
import { roleChoices } from './viewer';

const BY_EMAIL = 'Email Account (adm/dev)';

const WITHDRAWING = {
  header: 'Withdraw from shop',
  message: 'By withdrawing from this shop, you will no longer have access, and your user account will be removed from the shop.',
  ok: 'Withdraw',
};
const DELETING = {
  header: 'Delete Member',
  message: "This user will be deleted from the members.\nand It will also be deleted from the user's shop list.",
  ok: 'Delete',
};

/** Who joins the shop, in which role, and who leaves it. */
export class Membership {
  private readonly shopMembers = inject(ShopMembers);

  constructor(
    private readonly team: Team,
    private readonly permissions: Permissions,
    private readonly messages: Messages,
  ) {}

  async add() {
    const { messages } = this;
    const { key, viewer } = this.team;
    const answer = await messages.chooseAnd({
      header: 'New Member',
      subHeader: 'Select a role',
      message: 'Staff: can manage only menu status and orders.\nManager: can manage all settings.\nOwner: can manage all settings.',
      options: roleChoices(viewer, 'staff', viewer.admin ? '(admin)' : viewer.developer ? '(dev)' : undefined),
      buttons: [...(viewer.platform ? [BY_EMAIL] : []), 'Cancel', 'Next'],
    });
    const search = answer && (await (answer.button === BY_EMAIL ? this.askEmail() : this.askNumber()));
    if (!search) return;

    const role = answer.chosen ?? 'staff';
    const found = await messages
      .while(this.shopMembers.find(key, search))
      .catch((error: unknown) => tellMembersFailure(messages, 'Nobody was looked for.', error));
    if (found?.length === 0) await messages.alert({ header: 'No User Found', message: 'Make sure this number registered on SERVORA' });
    for (const person of found ?? []) if (await this.confirmPerson(person, role, search)) await this.addMemberAction(person, role, search);
  }

  private async askNumber(): Promise<PersonSearch | undefined> {
    const typed = await this.messages.prompt({
      header: "Member's contact number",
      field: { type: 'tel', placeholder: '+61' },
      ok: 'Submit',
      check: text => !['', '+61'].includes(text.trim()),
    });
    return typed ? { contact: searchedNumber(typed, '04') } : undefined;
  }

  private async askEmail(): Promise<PersonSearch | undefined> {
    const typed = await this.messages.prompt({
      header: "Member's Email Address",
      message: 'No validations',
      field: { type: 'email', placeholder: 'name@example.com' },
      ok: 'Submit',
      check: text => !!text.trim(),
    });
    return typed ? { email: typed.replace(/\s/g, '') } : undefined;
  }

  private async confirmPerson({ name, contact, registered }: FoundPerson, role: ShopRole, search: PersonSearch) {
    const { messages } = this;
    const sure = {
      header: `Add ${[name, contact].filter(Boolean).join(' ')}`,
      subHeader: `as ${role}`,
      message: 'Are you sure you want to add this user as shop member?',
    };
    // Whoever knows a restaurant's address can have registered it first, and would become its manager.
    const warning = 'Anybody can register an email address. Ask the person whether this account is theirs.';
    if ('email' in search && !(await messages.confirm({ ...sure, message: `${sure.message}\n${warning}`, ok: 'Confirm' }))) return false;
    const again = { header: 'This user is already registered', subHeader: name, message: 'Do you want to add this user\nas a member?' };
    return !registered || messages.confirm({ ...again, ok: 'Yes' });
  }

  async addMemberAction({ id }: FoundPerson, role: ShopRole, search: PersonSearch) {
    const { team } = this;
    if (await team.change('The member was not added.', () => this.shopMembers.add(team.key, id, role, search)))
      this.messages.toast('Added new member.');
  }

  async removeMember(member: MemberRecord) {
    if (await this.messages.confirm(member.id === this.team.viewer.uid ? WITHDRAWING : DELETING)) await this.doRemoveMember(member);
  }

  async doRemoveMember({ id }: MemberRecord) {
    const { team } = this;
    const standsTwice = team.memberskey.indexOf(id) !== team.memberskey.lastIndexOf(id);
    await team.change('The member was not removed.', async () => {
      await this.shopMembers.remove(team.key, id);
      team.hasLeft ||= id === team.viewer.uid && !standsTwice && !team.viewer.platform;
    });
  }

  /** Without a question: there is nobody to lose anything. */
  removeDeletedUser(member: MemberRecord) {
    return this.doRemoveMember(member);
  }

  async changeRole(member: MemberRecord) {
    const { team, messages } = this;
    const { viewer } = team;
    if (!viewer.admin && !viewer.leads) return void messages.toast('Staff member can not change the role');
    const mayAll = viewer.admin || viewer.owns;
    if (!mayAll && member.role === 'owner') return void messages.toast("You can not change this member's role");

    const answer = await messages.chooseAnd({
      header: 'Change Role',
      subHeader: 'Select a new role',
      message: 'All permission details you have set will be cleared.',
      options: roleChoices(viewer, member.role, viewer.admin ? '' : undefined),
      buttons: ['Cancel', ...(mayAll && member.role !== 'owner' ? ['Edit Permission'] : []), 'Set Role'],
    });
    if (answer?.button === 'Edit Permission') return this.permissions.setPermission(member);
    const role = answer?.chosen;
    if (role) await team.change('The role was not changed.', () => this.shopMembers.setRole(team.key, member.id, role));
  }
}
