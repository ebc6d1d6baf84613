import { Component, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { receipt } from 'ionicons/icons';
import { useIcons } from '#ui';

useIcons({ receipt });

/** Floats over the menu. */
@Component({
  selector: 'app-table-orders-button',
  imports: [IonIcon],
  template: `<button aria-label="Orders of this table" (click)="tapped.emit()"><ion-icon name="receipt" aria-hidden="true" /></button>`,
  styles: `
    :host {
      right: calc(var(--gutter) + var(--sv-16));
      bottom: var(--sv-16);
      z-index: 3;
    }
    button {
      display: grid;
      place-items: center;
      width: var(--sv-tap-main);
      height: var(--sv-tap-main);
      border-radius: 50%;
      font-size: var(--sv-xl);
      color: var(--ion-color-dark-contrast);
      background: var(--ion-color-dark);
      box-shadow: var(--sv-lift);
    }
  `,
})
export class TableOrdersButtonComponent {
  readonly tapped = output();
}
