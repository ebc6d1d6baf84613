import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { toDate } from '#records';
import { UiModule } from '#ui/controls';
import { type Job, legsOf } from '../job';

/** The open jobs as a deck of cards; for developers, one under another. */
@Component({
  selector: 'app-job-search',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './search.component.html',
  styleUrl: './search.component.scss',
  host: { '[class.deck]': '!isDeveloper()' },
})
export class SearchComponent {
  readonly jobs = input.required<Job[]>();
  readonly whereabouts = input.required<'asked' | 'known' | 'failed'>();
  /** The job that is being accepted. */
  readonly accepting = input<string>();
  readonly isDeveloper = input(false);
  readonly accepted = output<Job>();
  readonly retry = output();

  protected readonly cards = computed(() =>
    this.jobs().map(job => {
      const [toShop, toCustomer] = legsOf(job).map(leg => leg?.duration.text ?? '-');
      return { job, date: toDate(job.createdDate ?? null), toShop, toCustomer };
    }),
  );
}
