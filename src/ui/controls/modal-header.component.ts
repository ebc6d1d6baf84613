/*
 * Draws a toolbar with a title and a cross, and leaves the closing to the parent, which has to
 * listen to `closed`. It imports its Ionic parts one by one, because UiModule takes this component
 * in and importing that here would close a circle.
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';

/** The heading of a dialog that has nothing else beside it but the cross that closes it. */
@Component({
  selector: 'app-modal-header',
  imports: [IonButton, IonButtons, IonHeader, IonIcon, IonTitle, IonToolbar],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title>{{ heading() }}</ion-title>
        <ion-buttons slot="end">
          <ion-button color="dark" aria-label="Close" (click)="closed.emit()">
            <ion-icon slot="icon-only" aria-hidden="true" name="close" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
  `,
})
export class ModalHeaderComponent {
  /**
   * Required, so a template that leaves it out does not compile.
   */
  readonly heading = input.required<string>();
  /**
   * Carries no value.
   */
  readonly closed = output();
}
