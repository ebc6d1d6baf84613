import { afterNextRender, ChangeDetectionStrategy, Component, type ElementRef, input, output, viewChild } from '@angular/core';
import { UiModule } from '#ui/controls';

@Component({
  selector: 'app-note-field',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <input #field aria-label="Order note" enterkeyhint="done" [value]="text()" (input)="typed.emit(field.value)" (keydown)="key($event)" />
    <ion-button color="dark" (click)="saved.emit()">Save</ion-button>
  `,
  styles: `
    :host {
      display: flex;
      gap: var(--sv-8);
      padding: var(--sv-8) 14px 0;
    }
    input {
      flex: 1;
      min-width: 0;
      padding: 0 var(--sv-12);
      border: 1.5px solid var(--sv-edge);
      border-radius: var(--sv-r);
      background: var(--sv-surface);
    }
  `,
})
export class NoteFieldComponent {
  readonly text = input.required<string>();
  readonly typed = output<string>();
  readonly saved = output();
  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');

  constructor() {
    afterNextRender(() => this.field().nativeElement.focus());
  }

  /** While a Korean or Japanese word is being composed, Enter only ends the word. */
  protected key({ key, isComposing }: KeyboardEvent) {
    if (key === 'Enter' && !isComposing) this.saved.emit();
  }
}
