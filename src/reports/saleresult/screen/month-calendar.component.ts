import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { dayNames } from '#records';
import { UiModule } from '#ui/controls';
import { type CalendarDay, type CalendarRow, totalAndAverage } from '../rules/calendar';
import { DollarsPipe } from './dollars.pipe';

/** A month's payments day by day, with the totals and averages of each week and weekday. */
@Component({
  selector: 'app-month-calendar',
  imports: [UiModule, DollarsPipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'sv-card' },
  templateUrl: './month-calendar.component.html',
  styleUrl: './month-calendar.component.scss',
})
export class MonthCalendarComponent {
  readonly month = input.required<Date>();
  /** Unset while they are on their way. */
  readonly rows = input<CalendarRow[]>();
  readonly tapped = output<CalendarDay>();

  protected readonly weeks = computed(() => (this.rows() ?? []).map(({ data }) => ({ data, ...totalAndAverage(data) })));
  protected readonly weekdays = computed(() =>
    (this.weeks().at(0)?.data ?? []).map(({ day }, column) => ({
      day,
      name: dayNames[day],
      ...totalAndAverage(this.weeks().map(({ data }) => data[column])),
    })),
  );
}
