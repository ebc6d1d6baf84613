/*
 * Lets the user pick a date on three wheels and closes the dialog with it, or with nothing on
 * Cancel. The wheels write year, month and day separately; days and picked are computed from them
 * on each read, so the length of the day wheel and the chosen date follow the other two.
 */
import { Component, inject } from '@angular/core';
import { IonPicker } from '@ionic/angular/ion-picker';
import { IonPickerColumn } from '@ionic/angular/ion-picker-column';
import { IonPickerColumnOption } from '@ionic/angular/ion-picker-column-option';
import { addDays } from '#records';
import { Dialogs } from '#ui';
import { UiModule } from '#ui/controls';

/**
 * counted(3, 2028) gives 2028, 2029 and 2030.
 */
const counted = (count: number, first = 1) => Array.from({ length: count }, (_, at) => first + at);

/** Wheels for a day of this year or the next two. */
@Component({
  selector: 'app-expiry-picker',
  imports: [UiModule, IonPicker, IonPickerColumn, IonPickerColumnOption],
  template: `
    <ion-picker>
      <ion-picker-column aria-label="Year" color="danger" [value]="year" (ionChange)="year = +($event.detail.value ?? year)">
        @for (value of years; track value) {
          <ion-picker-column-option [value]="value">{{ value }}</ion-picker-column-option>
        }
      </ion-picker-column>
      <ion-picker-column aria-label="Month" color="danger" [value]="month" (ionChange)="month = +($event.detail.value ?? month)">
        @for (name of months; track name) {
          <ion-picker-column-option [value]="$index + 1">{{ name }}</ion-picker-column-option>
        }
      </ion-picker-column>
      <ion-picker-column aria-label="Day" color="danger" [value]="picked.getDate()" (ionChange)="day = +($event.detail.value ?? day)">
        @for (value of days; track value) {
          <ion-picker-column-option [value]="value">{{ value }}</ion-picker-column-option>
        }
      </ion-picker-column>
    </ion-picker>
    <div class="sv-bar">
      <ion-button color="light" (click)="dialogs.close(this)">Cancel</ion-button>
      <ion-button color="danger" (click)="dialogs.close(this, picked)">Confirm</ion-button>
    </div>
  `,
})
export class ExpiryPickerComponent {
  declare readonly closesWith: Date;
  /**
   * Taken as a whole date so that the start value rolls over: on 31 December it is 1 January of
   * the next year, which the year wheel holds.
   */
  private readonly tomorrow = addDays(new Date(), 1);
  protected year = this.tomorrow.getFullYear();
  protected month = this.tomorrow.getMonth() + 1;
  protected day = this.tomorrow.getDate();

  protected readonly years = counted(3, new Date().getFullYear());
  protected readonly months = 'Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec'.split(' ');
  protected readonly dialogs = inject(Dialogs);

  /**
   * Day 0 of the following month is the last day of this one, as month counts from 1 here: 2028
   * and 2 give 29.
   */
  protected get days() {
    return counted(new Date(this.year, this.month, 0).getDate());
  }

  /**
   * With 31 set, April gives the 30th; without the cap the date would roll over to 1 May.
   */
  protected get picked() {
    return new Date(this.year, this.month - 1, Math.min(this.day, this.days.length));
  }
}
