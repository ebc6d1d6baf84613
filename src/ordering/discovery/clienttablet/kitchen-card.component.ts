/*
 * Turns the `KitchenHours` it is given into one of two notices, or into nothing. The closed notice
 * is tested first and needs an open shop, so outside the opening hours, when there is no countdown
 * either, the card stays empty. It keeps no state.
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { type KitchenHours, timeLeftText } from './kitchen-hours';

/** "Last Order" with the time that is left, and then "Kitchen Closed". */
@Component({
  selector: 'app-kitchen-card',
  imports: [IonIcon],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @let left = hours().lastorderCountDown;
    @if (hours().isShopOpened && hours().isKitchenClosed) {
      <p class="closed" role="status"><strong>Kitchen Closed</strong></p>
    } @else if (left !== undefined && left < warnsBelow()) {
      <p role="status">
        <strong>Last Order</strong>
        {{ timeLeftText(left) }} left
        @if (closable()) {
          <button aria-label="Close the warning" (click)="closed.emit()"><ion-icon name="close" aria-hidden="true" /></button>
        }
      </p>
    }
  `,
  styles: `
    p {
      position: relative;
      display: grid;
      margin: var(--sv-8) var(--sv-12);
      padding: var(--sv-12) var(--sv-tap);
      border-radius: var(--sv-r);
      text-align: center;
      color: var(--ion-color-danger-contrast);
      background: var(--ion-color-danger);
      animation: var(--floating, none);
    }

    .closed {
      color: var(--ion-color-dark-contrast);
      background: var(--ion-color-dark);
    }

    strong {
      font-size: var(--sv-xl);
    }

    button {
      position: absolute;
      inset: 0 0 auto auto;
      width: var(--sv-tap);
      height: var(--sv-tap);
      font-size: var(--sv-xl);
    }
  `,
})
export class KitchenCardComponent {
  /**
   * A countdown of 0 still counts as time left, which is why the template compares with
   * `undefined` instead of testing for truth.
   */
  readonly hours = input.required<KitchenHours>();
  /** Minutes. */
  readonly warnsBelow = input(Infinity);
  readonly closable = input(false);
  /**
   * Only reports the tap. The card stays until its owner removes it or the hours change.
   */
  readonly closed = output();
  /**
   * Templates reach class members, not imports, hence this field.
   */
  protected readonly timeLeftText = timeLeftText;
}
