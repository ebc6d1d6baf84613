import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { location, star } from 'ionicons/icons';
import { type DeliveryJob, earningOf, toDate } from '#records';
import { netTip } from '#records/review';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';

useIcons({ location, star });

/** One completed delivery. */
@Component({
  selector: 'app-record-card',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './record-card.component.html',
  styleUrl: './record-card.component.scss',
  host: { class: 'sv-card', role: 'article' },
})
export class RecordCardComponent {
  readonly job = input.required<DeliveryJob>();
  readonly isAdmin = input(false);
  readonly called = output<string | null | undefined>();

  protected readonly date = computed(() => toDate(this.job().createdDate));
  protected readonly earning = computed(() => earningOf(this.job()));
  protected readonly tip = computed(() => {
    const { drivertip } = this.job();
    return drivertip?.paid && drivertip.amount ? netTip(drivertip.amount) : undefined;
  });
}
