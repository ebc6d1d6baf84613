import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import type { MemberRecord } from '#records/members';
import { UiModule } from '#ui/controls';
import { type Flag, FLAGS } from './flags';
import { RoleBadgeComponent } from './role-badge.component';
import type { MemberViewer } from './viewer';

@Component({
  selector: 'app-member-card',
  imports: [UiModule, RoleBadgeComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './member-card.component.html',
  styleUrl: './member-card.component.scss',
  host: { class: 'sv-card' },
})
export class MemberCardComponent {
  readonly member = input.required<MemberRecord>();
  readonly viewer = input.required<MemberViewer>();
  readonly hasParts = input(false);
  readonly smallcard = input(false);
  /** The page's permission mode, and this card's own editing within it. */
  readonly editPermission = input(false);
  readonly permissionSettingup = input(false);
  readonly changeRole = output();
  readonly getuserinfo = output();
  readonly removeDeletedUser = output();
  readonly removeMember = output();
  readonly contactTo = output();
  readonly setPart = output();
  readonly permissionToggle = output<Flag>();
  readonly permSetupToggle = output();

  readonly mayRemove = computed(() => this.viewer().leads || this.viewer().platform || this.viewer().uid === this.member().id);

  readonly shownEmail = computed(() => (this.member().shoppart ? undefined : this.member().email));

  readonly flags = computed(() => {
    const { shopPermission, shoppart } = this.member();
    return (Object.keys(FLAGS) as Flag[])
      .map(key => ({ key, label: FLAGS[key].onCard, state: shopPermission?.[key] }))
      .filter(({ key, state }) => (this.permissionSettingup() || state !== undefined) && !(shoppart && key === 'disableBookingAccess'));
  });
}
