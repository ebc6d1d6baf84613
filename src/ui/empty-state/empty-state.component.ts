import { booleanAttribute, ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { cloudOfflineOutline, fileTrayOutline } from 'ionicons/icons';
import { useIcons } from '..';

useIcons({ cloudOfflineOutline, fileTrayOutline });

/**
 * Stands where a list would be: `<app-empty heading="No orders yet" icon="receipt" />`, or
 * `<app-empty failed heading="Orders did not load" (retry)="load()" />`. Its content is the way on, such as a button.
 */
@Component({
  selector: 'app-empty',
  imports: [IonButton, IonIcon],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'sv-empty', '[attr.role]': 'failed() ? "alert" : "status"' },
  template: `
    <ion-icon aria-hidden="true" [name]="icon() ?? (failed() ? 'cloud-offline-outline' : 'file-tray-outline')" />
    <strong>{{ heading() }}</strong>
    @if (help() ?? (failed() && 'Check the connection.'); as text) {
      <span>{{ text }}</span>
    }
    @if (failed()) {
      <ion-button color="dark" (click)="retry.emit()">Try again</ion-button>
    }
    <ng-content />
  `,
})
export class EmptyStateComponent {
  readonly heading = input.required<string>();
  readonly help = input<string>();
  readonly icon = input<string>();
  readonly failed = input(false, { transform: booleanAttribute });
  readonly retry = output();
}
