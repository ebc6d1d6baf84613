/*
 * Draws a date bar of two arrows around a button that carries the date. It keeps no date of its
 * own: a tap only emits an event, and the bar changes once the parent passes new inputs. From
 * those inputs two computed values derive the title and the lines below it. The title stands only
 * over the current period, which is also where the forward arrow stops.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { DateTexts, ViewType } from '../rules/dates';

/**
 * Typed by ViewType, so a new view does not compile until it has a title here.
 */
const CURRENT: Record<ViewType, string> = { daily: 'Today', weekly: 'This week', monthly: 'This month' };

/** The date on show between the two buttons that move it. Without `viewtype` it has no title, and fits into the header. */
@Component({
  selector: 'app-date-bar',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <ion-button fill="clear" color="dark" aria-label="Previous" [disabled]="disabled()" (click)="previous.emit()">
      <ion-icon slot="icon-only" name="chevron-back" />
    </ion-button>
    <button type="button" (click)="pick.emit()">
      @if (title()) {
        <strong>{{ title() }}</strong>
      }
      @for (line of lines(); track $index) {
        <span [class.alone]="!title() && $count === 1" [class.under]="title()">{{ line }} </span>
      }
    </button>
    <ion-button fill="clear" color="dark" aria-label="Next" [disabled]="disabled() || isToday()" (click)="next.emit()">
      <ion-icon slot="icon-only" name="chevron-forward" />
    </ion-button>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      justify-content: center;
    }
    button {
      display: grid;
      align-content: center;
      width: 14rem;
      min-height: 4.25rem;
      font-size: var(--sv-l);
      font-weight: 750;
      line-height: 1.2;
      text-wrap: balance;
    }
    strong,
    .alone {
      font-size: var(--sv-xl);
    }
    .under {
      color: var(--sv-text-2);
      font-size: var(--sv-s);
      font-weight: 400;
    }
    :host(.compact) {
      ion-button {
        --padding-start: var(--sv-4);
        --padding-end: var(--sv-4);
        margin: 0;
        font-size: min(1rem, 4.2vw);
      }
      button {
        width: auto;
        min-height: 44px;
      }
      span {
        /* Between the header's buttons there is no more room on a phone, however large its text. */
        font-size: min(var(--sv-xs), 3.2vw);
        white-space: nowrap;
      }
    }
  `,
})
export class ReportDatesComponent {
  readonly viewtype = input<ViewType>();
  readonly date = input.required<string>();
  readonly dateArr = input.required<DateTexts['dateArr']>();
  /**
   * Also switches off the forward arrow, so nobody steps past the current period.
   */
  readonly isToday = input.required<boolean>();
  /**
   * Stops both arrows, while the date between them can still be tapped.
   */
  readonly disabled = input.required<boolean>();
  readonly previous = output();
  readonly next = output();
  readonly pick = output();

  /**
   * Empty unless a view is given, the period is the current one and its date text is there. With
   * 'weekly' and isToday true it is 'This week'; an earlier week shows its dates alone, and in
   * larger type if they fill one line.
   */
  protected readonly title = computed(() => {
    const viewtype = this.viewtype();
    return viewtype && this.isToday() && this.date() ? CURRENT[viewtype] : '';
  });
  /**
   * A period takes two lines, so '1 May' and '7 May' become '1 May' and '~ 7 May'. If either end
   * is missing, the single date text stands instead.
   */
  protected readonly lines = computed(() => {
    const { start, end } = this.dateArr();
    return start && end ? [start, `~ ${end}`] : [this.date()];
  });
}
