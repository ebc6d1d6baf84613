import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import type { Doc } from '#platform';
import { toDate, type UserProfile } from '#records';
import { shoplistOf } from '#records/members';
import { UiModule } from '#ui/controls';

const TYPE_ICONS: Partial<Record<string, string>> = { personal: 'person', business: 'briefcase' };

@Component({
  selector: 'app-user-card',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './user-card.component.html',
  styleUrl: './user-card.component.scss',
  host: { class: 'sv-card' },
})
export class UserCardComponent {
  readonly entry = input.required<Doc<UserProfile>>();
  readonly turnedOff = output<'admin' | 'developer'>();
  readonly typeTapped = output();
  readonly shopTapped = output();

  readonly created = computed(() => toDate(this.entry().data.createdDate));
  readonly typeIcon = computed(() => TYPE_ICONS[String(this.entry().data.accounttype).toLowerCase()] ?? 'alert-circle');
  readonly shopCount = computed(() => shoplistOf(this.entry().data).length);
}
