/*
 * Turns a native button into a form field that shows a value or a placeholder beside an icon. It
 * holds no choice of its own: the parent listens for the click, opens the picker and passes the
 * result back through `chosen`. The host's type of 'button' keeps a tap from submitting a
 * surrounding form.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { useIcons } from '#ui';
import * as smsIcons from './icons';

useIcons(smsIcons);

/** A field that shows what is chosen, and whose tap opens a calendar or a list. */
@Component({
  selector: 'button[appChoice]',
  imports: [IonIcon],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { type: 'button', '[class.empty]': '!chosen()' },
  template: `<span>{{ chosen() || placeholder() }}</span
    ><ion-icon aria-hidden="true" [name]="icon()" />`,
  styles: `
    :host {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: var(--sv-4);
      min-width: 0;
      min-height: var(--sv-tap);
      padding: 0 var(--sv-12);
      border: 1.5px solid var(--sv-edge);
      border-radius: var(--sv-r);
      background: var(--sv-surface);
      color: var(--sv-text);
      font: inherit;
      text-align: start;
    }
    :host(.empty) {
      color: var(--sv-text-2);
    }
    ion-icon {
      flex: none;
      font-size: var(--sv-l);
    }
  `,
})
export class ChoiceFieldComponent {
  /**
   * Null, undefined and an empty string all count as nothing chosen, which shows the placeholder
   * and sets the `empty` class.
   */
  readonly chosen = input<string | null>();
  readonly placeholder = input.required<string>();
  readonly icon = input('chevron-down');
}
