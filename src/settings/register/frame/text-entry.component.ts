/*
 * Holds a draft of a stored text and emits it on submit. The parent does the storing and hands the
 * result back through `stored`, which resets the draft.
 */
import { ChangeDetectionStrategy, Component, input, linkedSignal, output } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonInput } from '@ionic/angular/ion-input';
import { ChipComponent } from './controls';

/** A line of text that is stored by its own button. What is typed stays until the stored text changes. */
@Component({
  selector: 'app-text-entry',
  imports: [FormsModule, IonInput, ChipComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <form (ngSubmit)="saving() || save.emit(text())">
      <ion-input
        class="sv-field"
        name="text"
        autocomplete="off"
        [attr.aria-label]="label()"
        [placeholder]="placeholder()"
        [(ngModel)]="text"
      />
      <button appChip type="submit" [set]="text() !== stored()" [disabled]="saving()">Save</button>
    </form>
  `,
  styles: `
    form {
      display: flex;
      gap: var(--sv-8);
    }
    button {
      flex: none;
    }
  `,
})
export class TextEntryComponent {
  readonly label = input.required<string>();
  readonly placeholder = input('');
  readonly stored = input.required<string>();
  /**
   * Blocks the button and also the submit itself, so nothing is emitted twice during a save.
   */
  readonly saving = input(false);
  readonly save = output<string>();

  /**
   * Writable, yet derived: typing "AB" over a stored "A" makes the button stand out, and once "AB"
   * comes back as stored the two are equal again.
   */
  protected readonly text = linkedSignal(this.stored);
}
