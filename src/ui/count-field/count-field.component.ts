/*
 * Takes a typed count and emits it through `chosen`, on Enter or on a tap of the button. Each
 * input event passes through `typedCount` into the `count` signal, which colours and enables the
 * button. There 0 stands for nothing usable, and is not emitted.
 */
import { ChangeDetectionStrategy, Component, input, output, signal } from '@angular/core';
import { checkmarkCircleOutline } from 'ionicons/icons';
import { useIcons } from '..';
import { UiModule } from '../controls';

useIcons({ checkmarkCircleOutline });

/** What somebody typed, as a whole number of at most `max`; 0 for anything else. */
export const typedCount = (typed: string | number | null | undefined, max: number) =>
  /^\d+$/.test(String(typed ?? '').trim()) ? Math.min(Number(typed), max) : 0;

/** A field for a count that no key offers, and the button that takes it. */
@Component({
  selector: 'app-count-field',
  imports: [UiModule],
  template: `
    <ion-input
      #field
      class="sv-field"
      inputmode="numeric"
      [attr.aria-label]="placeholder()"
      [placeholder]="placeholder()"
      (ionInput)="inputchange(field)"
      (keyup.enter)="take()"
    />
    <ion-button fill="clear" aria-label="Confirm" [color]="count() ? 'danger' : 'medium'" [disabled]="!count()" (click)="take()">
      <ion-icon slot="icon-only" [name]="count() ? 'checkmark-circle' : 'checkmark-circle-outline'" />
    </ion-button>
  `,
  styles: ':host { display: grid; grid-template-columns: 1fr auto; } ion-icon { font-size: var(--sv-2xl); }',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CountFieldComponent {
  readonly placeholder = input.required<string>();
  readonly max = input.required<number>();
  readonly chosen = output<number>();
  protected readonly count = signal(0);

  protected inputchange(field: { value?: string | number | null }) {
    this.count.set(typedCount(field.value, this.max()));
    // With a `max` of 20, typing 35 gives a count of 20 and rewrites the field to "20", so it
    // shows what will be emitted. Typing "3a" gives 0 and leaves the text as it is.
    if (this.count() === this.max()) field.value = String(this.max());
  }

  protected take() {
    // Enter gets here even while the button is disabled, hence the check.
    if (this.count()) this.chosen.emit(this.count());
  }
}
