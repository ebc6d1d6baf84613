import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';

/** Stands at the end of a field that the shop cannot be saved without. */
@Component({
  selector: 'app-required',
  imports: [IonBadge],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `<ion-badge [color]="filled() ? 'light' : 'danger'">{{ filled() ? 'Require' : 'Required' }}</ion-badge>`,
  styles: `
    :host {
      display: flex;
      justify-content: flex-end;
      min-width: 4.5rem;
    }
  `,
})
export class RequiredComponent {
  readonly filled = input.required<unknown>();
}
