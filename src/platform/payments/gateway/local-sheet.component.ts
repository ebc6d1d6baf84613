/*
 * Asks a question in a modal dialog and gives the answer as a promise. `askOnSheet` draws the
 * component into the body, the component opens itself, and the dialog's close event hands the
 * pressed button's value to `answer`. That removes the sheet and then resolves the promise, so
 * each question has a sheet of its own.
 */
import { type AfterViewInit, Component, type ElementRef, type Injector, Input, viewChild } from '@angular/core';
import { draw } from '../draw';

/** Stands in for a sheet of the device's own: a wallet's, or the bank's check. */
@Component({
  selector: 'app-local-sheet',
  template: `
    <dialog #sheet [attr.aria-label]="label" (close)="answer(sheet.returnValue)">
      <form method="dialog">
        <p><span class="sv-mark">TEST</span> {{ label }}</p>
        <strong class="sv-money">{{ headline }}</strong>
        @for (choice of choices; track $index) {
          <button [value]="choice[0]">{{ choice[1] }}</button>
        }
        <button value="">Cancel</button>
      </form>
    </dialog>
  `,
  styles: `
    dialog {
      width: min(100% - 32px, 360px);
      padding: var(--sv-24);
      border: 0;
      border-radius: var(--sv-r-l);
      box-shadow: var(--sv-over);
    }
    form {
      display: grid;
      gap: var(--sv-8);
    }
    strong {
      font-size: var(--sv-2xl);
    }
    button {
      min-height: var(--sv-tap);
      border-radius: var(--sv-r);
      font: 650 var(--sv-m) var(--ion-font-family);
      color: var(--sv-text);
      background: var(--sv-sunken);
    }
  `,
})
class LocalSheetComponent implements AfterViewInit {
  @Input() label = '';
  @Input() headline = '';
  @Input() choices: [value: string, text: string][] = [];
  /**
   * Called from the close event, so choosing and cancelling arrive by the same path.
   */
  @Input({ required: true }) answer!: (value: string) => void;

  private readonly sheet = viewChild.required<ElementRef<HTMLDialogElement>>('sheet');

  ngAfterViewInit() {
    // The dialog element exists only once the view has been made, so it cannot be opened earlier.
    this.sheet().nativeElement.showModal();
  }
}

/** Gives nothing when it is cancelled. */
export function askOnSheet<Value extends string>(injector: Injector, label: string, headline: string, choices: [Value, string][]) {
  return new Promise<Value | undefined>(resolve => {
    const answer = (chosen: string) => {
      remove();
      // A value that belongs to none of the choices, as after Cancel, resolves to undefined.
      resolve(choices.find(([value]) => value === chosen)?.[0]);
    };
    // `answer` uses `remove` before this line defines it, which works because the dialog can close
    // only after it was drawn.
    const remove = draw(injector, LocalSheetComponent, 'body', { label, headline, choices, answer });
  });
}
