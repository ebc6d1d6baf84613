/*
 * Shows three diagnostic lines for one shop and date: the opening window, the day window, and the
 * estimated wait. All but the countdown are computed signals over the inputs; `LiveTextDirective`
 * gets `timeGap` as a function of the current time.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import type { Shop, WaitingEntry } from '#records';
import { autoEstimate, dayWindow, FEWEST_SEATINGS, openingWindow, runningDay } from '#records/waitlist';
import { LiveTextDirective } from '#ui/clock';
import { dateText } from '#ui/date-text';
import { hoursLine } from '../words';

/** The times that the page works with. */
@Component({
  selector: 'app-waitlist-developer-card',
  imports: [LiveTextDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'sv-card sv-help' },
  template: `
    <div>dev) Open {{ openingHourStr() }} Reload in <span [appLiveText]="timeGap"></span></div>
    <div>dev) View {{ viewed() }}</div>
    <div>div) Auto Calculated Estimate Time: {{ estimate() }}</div>
  `,
})
export class WaitlistDeveloperCardComponent {
  readonly shop = input.required<Shop>();
  readonly date = input.required<string>();
  readonly seated = input.required<WaitingEntry[]>();

  protected readonly openingHourStr = computed(() => hoursLine(openingWindow(this.shop(), this.date())));

  protected readonly viewed = computed(() => {
    const { start, end } = dayWindow(this.shop(), this.date());
    return [start, end].map(moment => dateText(moment, 'h:mm a, EEE dd MMM y')).join(' ~ ');
  });

  /**
   * Reading the clock is no signal, so this is worked out anew only when `seated` or `shop`
   * changes. Below `FEWEST_SEATINGS` it stays blank, even where an interval is configured.
   */
  protected readonly estimate = computed(() => {
    const minutes = autoEstimate(this.seated(), new Date()) ?? this.shop().waitconfig?.timeinterval;
    if (this.seated().length < FEWEST_SEATINGS || !minutes) return '';
    return minutes > 1 ? `${minutes} m` : 'Less than a minute';
  });

  /**
   * Counts to the end of the day running at `now`, whatever `date` is shown: 9045 seconds give "2h
   * 30m 45s".
   */
  protected readonly timeGap = (now: Date) => {
    const seconds = Math.floor((runningDay(this.shop(), now).end.getTime() - now.getTime()) / 1000);
    return `${Math.floor(seconds / 3600)}h ${Math.floor(seconds / 60) % 60}m ${seconds % 60}s `;
  };
}
