/*
 * Draws one shop as a wide button that shows by its icon, colour and pressed state whether it is
 * chosen. It keeps no choice of its own: a tap is only reported, and the look changes when the
 * parent passes a new `selected`.
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { UiModule } from '#ui/controls';

/** A shop that a search has found, to be chosen or let go. */
@Component({
  selector: 'app-shop-choice',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <button [attr.aria-pressed]="selected()" (click)="toggled.emit()">
      <ion-icon aria-hidden="true" [name]="selected() ? 'checkmark-circle' : 'restaurant'" [color]="selected() ? 'danger' : 'medium'" />
      <span>
        <b>{{ name() }}</b>
        <span class="sv-help">{{ key() }}</span>
      </span>
    </button>
  `,
  styles: `
    button {
      display: flex;
      align-items: center;
      gap: var(--sv-12);
      width: 100%;
      min-height: var(--sv-tap-main);
      font: inherit;
      text-align: start;
      overflow-wrap: anywhere;
    }
    ion-icon {
      flex: none;
      font-size: var(--sv-2xl);
    }
    b {
      display: block;
      font-size: var(--sv-l);
    }
  `,
})
export class ShopChoiceComponent {
  readonly key = input.required<string>();
  /**
   * May be missing; the key below it still tells the shop apart.
   */
  readonly name = input<string>();
  readonly selected = input(false);
  /**
   * Carries no value, so the parent must know which shop each button stands for.
   */
  readonly toggled = output();
}
