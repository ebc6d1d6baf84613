/*
 * Draws a timer as a bar that fills as time passes, with the remaining time as live text between
 * its start and end. The clock drives both the share that has passed and the text. Once the share
 * goes above 100, the bar empties, the button turns red and a tap asks the parent to stop the
 * timer.
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import type { TableTimer } from '#records';
import { LiveTextDirective, ticking } from '#ui/clock';
import { UiModule } from '#ui/controls';
import { getRemainingTime, timeDiffTableTimer } from '../rules/time-texts';

/** A running timer from its start to its end; once it has run out, the button that stops it. */
@Component({
  selector: 'app-timer-bar',
  imports: [UiModule, LiveTextDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @let isUp = percent() > 100;
    <button [class.up]="isUp" (click)="isUp && stopped.emit()" (longPress)="stoppedAll.emit()">
      <i [style.width.%]="isUp ? 0 : percent()"></i>
      <span>{{ timer().timerstart | date: 'h:mm a' }}</span>
      @if (isUp) {
        <b>Stop Timer</b>
      } @else {
        <b [appLiveText]="left"></b>
      }
      <span>{{ timer().timerout | date: 'h:mm a' }}</span>
    </button>
  `,
  styles: `
    button {
      position: relative;
      isolation: isolate;
      display: flex;
      justify-content: space-between;
      align-items: center;
      width: 100%;
      min-height: 44px;
      padding-inline: var(--sv-12);
      overflow: hidden;
      border-radius: var(--sv-r-s);
      font: var(--sv-s) var(--ion-font-family);
      font-variant-numeric: tabular-nums;
      color: var(--sv-text);
      background: var(--sv-sunken);
    }
    .up {
      color: var(--ion-color-danger-contrast);
      background: var(--ion-color-danger);
    }
    i {
      position: absolute;
      z-index: -1;
      inset: 0 auto 0 0;
      background: var(--sv-accent);
    }
  `,
})
export class TimerBarComponent {
  readonly timer = input.required<TableTimer>();
  /**
   * A tap before the timer has run out emits nothing.
   */
  readonly stopped = output();
  /**
   * A long press emits this whether or not the time is up.
   */
  readonly stoppedAll = output();

  protected readonly percent = ticking(now => {
    // Overrun becomes 101 before any rounding, since a share of 100.2 would round to 100 and fail
    // the template's test. A 60 minute timer with 15 minutes left gives 100 - 25 = 75. Without an
    // end or a length the share counts as 0.
    const share = timeDiffTableTimer(this.timer(), now) ?? 0;
    return share > 100 ? 101 : Math.round(share);
  });
  /**
   * The directive takes the function itself, so it is an arrow that keeps its "this". With 90
   * seconds left it returns "1m 30s ".
   */
  protected readonly left = (now: Date) => getRemainingTime(this.timer(), now).timestr;
}
