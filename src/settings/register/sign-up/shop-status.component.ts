/*
 * Shows a remark about a shop's approval, chosen by its status alone. An empty status counts as
 * pending, just like the word `pending`, and `active` gets the activated message. Any other value
 * shows nothing.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { ShopStatus } from '#records';

/** Says that the shop waits for the platform's approval. The oldest shops hold their status as a word. */
@Component({
  selector: 'app-shop-status',
  imports: [IonIcon],
  changeDetection: ChangeDetectionStrategy.OnPush,
  styles: `
    .sv-remark {
      margin: var(--sv-12) var(--sv-12) 0;

      @media (width >= 720px) {
        margin: var(--sv-16) var(--sv-16) 0;
      }
    }
  `,
  template: `
    @if (!status() || status() === 'pending') {
      <div class="sv-remark" role="status">
        <ion-icon name="hourglass" aria-hidden="true" /><span><b>Pending for confirmation</b><br />(1 business day required.)</span>
      </div>
    } @else if (status() === 'active') {
      <div class="sv-remark" role="status"><ion-icon name="checkmark-circle" aria-hidden="true" />Your shop is activated!</div>
    }
  `,
})
export class ShopStatusComponent {
  /**
   * A signal input: the template reads it by calling it, so a new status redraws the component
   * despite `OnPush`.
   */
  readonly status = input.required<ShopStatus | 'pending' | 'active'>();
}
