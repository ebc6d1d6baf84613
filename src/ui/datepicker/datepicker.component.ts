/*
 * Shows a date control in a dialog and closes that with the chosen day, or with nothing on Cancel.
 * As a calendar, the first change closes it at once. With `wheels` a change is ignored, since day,
 * month and year are turned one after another, and Done reads the picker's value instead.
 */
import { Component, inject } from '@angular/core';
import { IonDatetime } from '@ionic/angular/ion-datetime';
import { Dialogs, type Inputs } from '#ui';
import { UiModule } from '#ui/controls';

/** A calendar. All its dates are of the form "2024-05-06". */
@Component({
  selector: 'app-datepicker',
  imports: [UiModule, IonDatetime],
  template: `
    <ion-datetime
      #picker
      presentation="date"
      size="cover"
      color="danger"
      [preferWheel]="wheels"
      [locale]="wheels ? 'en-GB' : 'default'"
      [value]="shown"
      [min]="earliest"
      [max]="latest"
      (ionChange)="wheels || close($event.detail.value)"
    />
    <div class="sv-bar">
      <ion-button color="light" (click)="close()">Cancel</ion-button>
      <ion-button color="dark" (click)="close(today ?? latest)">Today</ion-button>
      @if (wheels) {
        <ion-button color="danger" (click)="close(picker.value)">Done</ion-button>
      }
    </div>
  `,
  styles: `
    ion-datetime {
      --background: var(--sv-surface);
      --wheel-fade-background-rgb: 255, 255, 255;
      --wheel-highlight-background: var(--sv-ground);
      padding: var(--sv-8);
    }
  `,
})
export class DatepickerComponent {
  /**
   * Both `declare` fields exist for the type checker alone and set nothing at run time.
   */
  declare readonly opensWith: Inputs<DatepickerComponent, 'shown' | 'latest', 'earliest' | 'today' | 'wheels'>;
  declare readonly closesWith: string;
  private readonly dialogs = inject(Dialogs);
  shown = '';
  earliest?: string;
  latest = '';
  /** Where `latest` lies in the future. */
  today?: string;
  /** Wheels for day, month and year in place of the calendar. */
  wheels = false;

  protected close(date?: string | string[] | null) {
    // Only a single string counts as a choice; null or an array closes without one. The cut drops
    // a time of day: "2024-05-06T00:00:00" becomes "2024-05-06".
    void this.dialogs.close(this, typeof date === 'string' ? date.slice(0, 10) : undefined);
  }
}
