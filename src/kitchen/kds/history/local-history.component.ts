import { ChangeDetectionStrategy, Component, computed, inject, input, signal } from '@angular/core';
import { OrderState, toDate } from '#records';
import { DateAgoPipe } from '#ui';
import { LiveTextDirective } from '#ui/clock';
import { UiModule } from '#ui/controls';
import { dateText } from '#ui/date-text';
import type { DocketTaps } from '../dockets/taps';
import { localHistoryPlace, namesOf } from '../dockets/wording';
import { type KitchenHistory, LOCAL_HISTORY_LENGTH, type LocalKdsHistoryEntry } from './history';

/** The lines that were finished last on this device in item control. */
@Component({
  selector: 'app-kds-local-history',
  imports: [UiModule, LiveTextDirective],
  templateUrl: './local-history.component.html',
  styleUrl: './local-history.component.scss',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class LocalHistoryComponent {
  readonly history = input.required<KitchenHistory>();
  readonly taps = input.required<DocketTaps>();
  readonly localhistory = input.required<LocalKdsHistoryEntry[]>();
  readonly showOrgName = input(true);

  readonly limit = LOCAL_HISTORY_LENGTH;
  /** Clock times in place of the time that has passed. */
  readonly displayTimeToggle = signal(false);
  private readonly dateAgo = inject(DateAgoPipe);

  readonly rows = computed(() =>
    this.localhistory().map(entry => ({
      entry,
      ...namesOf(entry, true, this.showOrgName()),
      place: localHistoryPlace(entry.order),
      isOpenDinein: entry.order.orderinfo.pickup === 'dinein' && entry.order.detail.state > OrderState.done,
      options: (entry.extra ?? [])
        .map(({ title, name }) => (title ? `${title} - ${name ?? ''}` : name))
        .filter(Boolean)
        .join(' | '),
      time: () => this.timeText(toDate(entry.savedateHistory)),
    })),
  );

  private timeText(saved: Date | undefined) {
    if (!saved) return 'No saved date';
    return this.displayTimeToggle() ? dateText(saved, 'hh:mm, d MMM') : this.dateAgo.transform(saved, undefined, true);
  }
}
