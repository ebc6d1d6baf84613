import { Component } from '@angular/core';
import { IonDatetime } from '@ionic/angular/ion-datetime';
import { Dialogs, type Inputs } from '#ui';
import { UiModule } from '#ui/controls';

/** A calendar. All its dates are of the form "2024-05-06". */
@Component({
  selector: 'app-datepicker',
  imports: [UiModule, IonDatetime],
  template: `
    <ion-datetime
      presentation="date"
      size="cover"
      color="danger"
      [value]="shown"
      [min]="earliest"
      [max]="latest"
      (ionChange)="close($event.detail.value)"
    />
    <div class="sv-bar">
      <ion-button color="light" (click)="close()">Cancel</ion-button>
      <ion-button color="dark" (click)="close(latest)">Today</ion-button>
    </div>
  `,
  styles: `
    ion-datetime {
      --background: var(--sv-surface);
      padding: var(--sv-8);
    }
  `,
})
export class DatepickerComponent {
  declare readonly opensWith: Inputs<DatepickerComponent, 'shown' | 'latest', 'earliest'>;
  declare readonly closesWith: string;
  shown = '';
  earliest?: string;
  latest = '';

  constructor(private readonly dialogs: Dialogs) {}

  protected close(date?: string | string[] | null) {
    void this.dialogs.close(this, typeof date === 'string' ? date.slice(0, 10) : undefined);
  }
}
