/*
 * Puts the text that the parent projects under an icon and a heading, both chosen by a single
 * input. The role "status" lets screen readers announce it.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

/** What the till shows while the earning is with the customer. */
@Component({
  selector: 'app-earn-point-content',
  imports: [IonIcon],
  template: `
    @let isCancel = icon() === 'cancel';
    <div role="status">
      <ion-icon aria-hidden="true" [name]="isCancel ? 'close-circle' : 'information-circle'" [color]="isCancel ? 'danger' : 'primary'" />
      <h2>{{ isCancel ? 'Cancel' : 'Information Request' }}</h2>
      <p><ng-content /></p>
    </div>
  `,
  styleUrl: './earn-point-content.component.scss',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class EarnPointContentComponent {
  /**
   * 'cancel' gives the close-circle in the danger colour and the heading "Cancel", and
   * 'information' gives the other set.
   */
  readonly icon = input.required<'cancel' | 'information'>();
}
