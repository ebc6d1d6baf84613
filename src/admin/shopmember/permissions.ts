import { inject } from '@angular/core';
import type { Held } from '#platform';
import { changedPermission, type MemberRecord, type PermissionChanges } from '#records/members';
import { type Messages, Presenter, whileShown } from '#ui';
import { ShopMembers } from '../shop-members';
import { dialogChanges, DIALOG_ORDER, type Flag, FLAGS, nextState, stateText } from './flags';
import type { Team } from './team';

/** What single members may do beside their role: told by a tap on a card, and changed while the permission mode is on. */
export class Permissions {
  private readonly presenter = inject(Presenter);
  private readonly shopMembers = inject(ShopMembers);

  editPermission = false;
  /** The cards whose flags are being edited. */
  readonly permissionSettingup = new Set<string>();

  constructor(
    private readonly team: Team,
    private readonly messages: Messages,
    private readonly held: Held,
  ) {}

  togglePermission() {
    if (this.editPermission) return this.endPermissionMode();
    this.editPermission = true;
    // Not one of `Messages`, where it would give way to the next toast.
    const look = { kind: 'toast', position: 'top', color: 'danger', duration: 0 } as const;
    const toast = this.presenter.show({ ...look, message: 'Edit Permission', buttons: [{ text: 'Done' }] });
    void whileShown(this.held, 'permission mode', toast).closed.then(({ button }) => button === 0 && this.endPermissionMode());
  }

  endPermissionMode() {
    this.held.release('permission mode');
    this.editPermission = false;
    this.permissionSettingup.clear();
  }

  permSetupToggle({ id }: MemberRecord) {
    if (!this.permissionSettingup.delete(id)) this.permissionSettingup.add(id);
  }

  async permissionToggle(member: MemberRecord, flag: Flag) {
    if (!this.permissionSettingup.has(member.id)) return this.permisstionTurnedOn(member, flag);
    // A quick second tap may come before the card has been drawn again.
    const shown = this.team.members.find(({ id }) => id === member.id) ?? member;
    const changes = { [flag]: nextState(shown.shopPermission?.[flag]) };
    if ((await this.save(shown, changes)) && changes[flag]) this.permisstionTurnedOn({ ...member, shopPermission: { [flag]: true } }, flag);
  }

  private permisstionTurnedOn(member: MemberRecord, flag: Flag) {
    const text = stateText(member, flag);
    if (text) this.messages.toast(text);
  }

  async setPermission(member: MemberRecord) {
    const ticked = await this.messages.chooseMany({
      header: 'Edit Permission',
      message: 'You can additionally set individual permission for this member.\nBasically, managers have all permissions like an owner.',
      options: DIALOG_ORDER.map(flag => ({ label: FLAGS[flag].inDialog, value: flag, checked: member.shopPermission?.[flag] })),
      ok: 'Confirm',
    });
    if (ticked) await this.save(member, dialogChanges(member.shopPermission, ticked));
  }

  private save({ id, shopPermission }: MemberRecord, changes: PermissionChanges) {
    const { team } = this;
    team.showAhead(id, { shopPermission: changedPermission(shopPermission, changes) });
    return team.change('The permission was not changed.', () => this.shopMembers.setPermission(team.key, id, changes));
  }
}
