import { Component } from '@angular/core';
import { businessDay } from '#records';
import { Dialogs, type Inputs } from '#ui';
import { UiModule } from '#ui/controls';

/** "AM 0" for midnight, else "AM 4:00 " or "PM 1:00 ". */
const closingTimeText = (hour: number) => (hour ? `${hour < 12 ? 'AM' : 'PM'} ${hour % 12}:00 ` : 'AM 0');

/** "1h 30m " until the business day ends; empty in its last minute. */
export function resettimetxt(now: Date, resettime: number) {
  const minutes = Math.floor((businessDay(now, resettime).end.getTime() - now.getTime()) / 60_000);
  const part = (count: number, unit: string) => (count ? `${count}${unit} ` : '');
  return part(Math.floor(minutes / 60), 'h') + part(minutes % 60, 'm');
}

/** The day in view, and the ways to another. It closes with the role "prev", "next", "calendar" or "refresh". */
@Component({
  selector: 'app-dateview',
  imports: [UiModule],
  template: `
    <nav>
      <ion-button fill="clear" color="dark" aria-label="Prev Day" (click)="close('prev')">
        <ion-icon slot="icon-only" name="chevron-back" />
      </ion-button>
      <ion-button fill="clear" color="dark" aria-label="Calendar" (click)="close('calendar')">
        <ion-icon slot="icon-only" name="calendar" />
      </ion-button>
      <ion-button fill="clear" aria-label="Next Day" [color]="shownext ? 'dark' : 'medium'" [disabled]="!shownext" (click)="close('next')">
        <ion-icon slot="icon-only" name="chevron-forward" />
      </ion-button>
    </nav>
    <ion-item button lines="full" [detail]="false" (click)="close('refresh')">
      <ion-label>
        <div class="sv-help">Range</div>
        <b>{{ finalStart | date: 'a h:mm, d MMM' }} – {{ finalEnd | date: 'a h:mm, d MMM' }}</b>
      </ion-label>
      <ion-icon slot="end" aria-label="Refresh" name="custom-refresh" />
    </ion-item>
    <ion-item lines="none">
      <ion-label>
        <div class="sv-help">Closing Time</div>
        <b>{{ closingTime }}</b>
      </ion-label>
      <ion-label>
        <div class="sv-help">Date Changes in</div>
        <b>{{ countdown }}</b>
      </ion-label>
    </ion-item>
  `,
  styles: `
    nav {
      display: grid;
      grid-template-columns: repeat(3, 1fr);
      padding: var(--sv-4);
      border-bottom: 1px solid var(--sv-line);
    }
  `,
})
export class DateviewComponent {
  declare readonly opensWith: Inputs<DateviewComponent, 'resettime' | 'finalStart' | 'finalEnd' | 'shownext'>;
  resettime = 0;
  finalStart?: Date;
  finalEnd?: Date;
  shownext = false;
  private readonly opened = new Date();

  constructor(private readonly dialogs: Dialogs) {}

  protected get closingTime() {
    return closingTimeText(this.resettime);
  }

  protected get countdown() {
    return resettimetxt(this.opened, this.resettime);
  }

  protected close(role: 'prev' | 'next' | 'calendar' | 'refresh') {
    void this.dialogs.close(this, undefined, role);
  }
}
