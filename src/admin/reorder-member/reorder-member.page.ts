/*
 * Works on a copy of the members it is opened with and hands back a list, without storing
 * anything. Saving, closing and restoring all leave through one method and differ in the result
 * and role they carry.
 */
import { Component, inject, type OnInit } from '@angular/core';
import { IonReorder } from '@ionic/angular/ion-reorder';
import { IonReorderGroup } from '@ionic/angular/ion-reorder-group';
import type { MemberRecord } from '#records/members';
import { Dialogs, type Inputs, Messages } from '#ui';
import { UiModule } from '#ui/controls';
import { type Dragged, followDrag } from '#ui/editing';
import { RoleBadgeComponent } from '../shopmember/role-badge.component';

/** Puts a shop's members into an order by hand. Its opener stores it. */
@Component({
  selector: 'app-reorder-member',
  imports: [UiModule, IonReorder, IonReorderGroup, RoleBadgeComponent],
  templateUrl: './reorder-member.page.html',
  styles: '.position { min-width: 1.5rem; margin-inline-end: var(--sv-8) } app-role-badge { margin-inline-end: var(--sv-12) }',
})
export class ReorderMemberPage implements OnInit {
  declare readonly opensWith: Inputs<ReorderMemberPage, 'members', 'membersOrdering'>;
  declare readonly closesWith: { members?: MemberRecord[]; membersOrdering?: string };

  private readonly dialogs = inject(Dialogs);
  private readonly messages = inject(Messages);
  members: MemberRecord[] = [];
  membersOrdering?: string;
  memberlist: MemberRecord[] = [];

  ngOnInit() {
    // The copy keeps the given array in its old order while rows are dragged, so that closing can
    // return it unchanged.
    this.memberlist = [...this.members];
  }

  doReorder(drag: Dragged) {
    followDrag(this.memberlist, drag);
    // A row dropped where it was picked up does not make the ordering a custom one.
    if (drag.detail.from !== drag.detail.to) this.membersOrdering = 'custom';
  }

  async restoreOrdering() {
    const question = { header: 'Restore Ordering', message: 'Edited sequence will reset', ok: 'Restore' };
    // The result is empty: the role alone carries the wish to restore.
    if (await this.messages.confirm(question)) await this.leave({}, 'restore');
  }

  save() {
    return this.leave({ members: this.memberlist, membersOrdering: this.membersOrdering }, 'save');
  }

  close() {
    // Returns the members as they were given, leaving out the dragged order and the ordering's
    // name.
    return this.leave({ members: this.members }, 'cancel');
  }

  private leave(result: ReorderMemberPage['closesWith'], role: string) {
    return this.dialogs.leave<ReorderMemberPage['closesWith']>(this, '/shopmember', result, role);
  }
}
