/*
 * Edits an email address that the parent holds through two-way binding. Validity is worked out
 * anew whenever the address changes, and decides both whether the complaint is shown and whether
 * the Enter key emits `entered`.
 */
import { ChangeDetectionStrategy, Component, computed, input, model, output } from '@angular/core';
import { isPlainEmail } from '#records';
import { UiModule } from '#ui/controls';

/** An address, with room kept for the complaint about it. */
@Component({
  selector: 'app-email-field',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <ion-input
      class="sv-field"
      labelPlacement="stacked"
      inputmode="email"
      autocapitalize="off"
      placeholder="name@example.com"
      [label]="label()"
      [maxlength]="254"
      [(ngModel)]="address"
      (keyup.enter)="isValid() && entered.emit()"
    />
    <p role="status">{{ address() && !isValid() ? 'Please enter a valid email address.' : '' }}</p>
  `,
  styles: `
    p {
      min-height: 1.4em;
      margin: var(--sv-4) 0 0;
      color: var(--sv-alarm);
      font-size: var(--sv-s);
      text-align: start;
    }
  `,
})
export class EmailFieldComponent {
  readonly label = input.required<string>();
  readonly address = model.required<string>();
  readonly entered = output();

  /**
   * The template looks for an empty address first, so a field not yet filled in shows no
   * complaint.
   */
  protected readonly isValid = computed(() => isPlainEmail(this.address()));
}
