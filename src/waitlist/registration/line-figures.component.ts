/*
 * Shows the number of waiting teams and, where an estimate is given, a second card with it split
 * into hours and minutes. The parent passes plain numbers and the heading as content; custom
 * properties such as --figures-size let it change size and direction from outside.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { hoursAndMinutes } from '#records/waitlist';
import { TwoDigitsPipe } from '../words';

/** How many wait, and how long the next will. Its content heads the estimate. */
@Component({
  selector: 'app-line-figures',
  imports: [TwoDigitsPipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <section class="sv-card">
      <h2>Now Waiting</h2>
      <p>
        <span
          ><b>{{ teams() | twoDigits }}</b> {{ teams() === 1 ? 'Team' : 'Teams' }}</span
        >
      </p>
    </section>
    @if (time(); as time) {
      <section class="sv-card">
        <h2><ng-content /></h2>
        <p>
          @if (time.hours || withHours()) {
            <span
              ><b>{{ time.hours | twoDigits }}</b> hour</span
            >
            <b>:</b>
          }
          <span
            ><b>{{ time.minutes | twoDigits }}</b> mins</span
          >
        </p>
      </section>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: var(--figures-direction, row);
      gap: var(--sv-12);
      text-align: center;
    }
    section {
      display: grid;
      flex: 1;
      align-content: var(--figures-align, space-between);
      padding: var(--sv-12);
    }
    h2 {
      font-size: var(--figures-heading, var(--sv-s));
    }
    p {
      display: flex;
      justify-content: center;
      gap: var(--sv-4);
      color: var(--sv-text-2);
    }
    b {
      display: block;
      font-size: var(--figures-size, var(--sv-2xl));
      font-variant-numeric: tabular-nums;
      line-height: 1.15;
      color: var(--sv-text);
    }
  `,
})
export class LineFiguresComponent {
  /**
   * One reads Team, any other count Teams, 0 included.
   */
  readonly teams = input.required<number>();
  /** Minutes. */
  readonly estimate = input<number>();
  /** Also when there are none. */
  readonly withHours = input(false);

  /**
   * Undefined leaves out the whole second card. An estimate of 0 is still a result and shows 00
   * mins, so test for undefined, not for a falsy value. 75 minutes become 1 hour and 15 mins;
   * below an hour the hours appear with withHours alone.
   */
  protected readonly time = computed(() => {
    const estimate = this.estimate();
    return estimate === undefined ? undefined : hoursAndMinutes(estimate);
  });
}
