/*
 * Collects a phone number digit by digit and puts the dashes in by itself. Each key builds a new
 * text from the current one and passes it through enter, which stores it and tells the parent, so
 * the two do not drift apart.
 */
import { ChangeDetectionStrategy, Component, input, output, signal } from '@angular/core';

/**
 * Serves as placeholder and as mask: its dashes decide where dashes go, and its 12 characters are
 * the limit.
 */
const EXAMPLE = '0400-000-000';

@Component({
  selector: 'app-earn-point-keypad',
  template: `
    <h2>Enter your phone number</h2>
    <output class="sv-money" [class.example]="!text()">{{ text() || example }}</output>
    <p role="alert">{{ errorMsg() }}</p>
    <div class="sv-keys">
      @for (digit of digits; track digit) {
        <button (click)="onKeyPress(digit)">{{ digit }}</button>
      }
      <button (click)="onClear()">Clear</button>
      <button (click)="onKeyPress('0')">0</button>
      <button aria-label="Delete" (click)="onDelete()">←</button>
    </div>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      justify-content: center;
      gap: var(--sv-8);
      text-align: center;
      container-type: inline-size;
    }
    h2 {
      font-size: var(--sv-xl);
      font-weight: 750;
    }
    output {
      font-size: min(var(--sv-3xl), 12cqi);
      font-weight: 750;
    }
    .example {
      font-weight: 400;
      color: var(--sv-text-2);
    }
    p {
      min-height: 1.4em;
      color: var(--sv-alarm);
    }
    .sv-keys {
      flex: 1;
      max-height: 26em;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class EarnPointKeypadComponent {
  readonly errorMsg = input('');
  readonly numberEntered = output<string>();

  readonly text = signal('');
  protected readonly example = EXAMPLE;
  protected readonly digits = '123456789'.split('');

  onKeyPress(digit: string) {
    const text = this.text();
    // The dash comes with the digit after it: "0400" and a 5 give "0400-5". At full length,
    // further digits are ignored.
    if (text.length < EXAMPLE.length) this.enter(`${text}${EXAMPLE[text.length] === '-' ? '-' : ''}${digit}`);
  }

  onDelete() {
    // Takes a trailing dash along with the digit before it. "0400-5" becomes "0400-", and the next
    // press gives "040".
    this.enter(this.text().replace(/\d-?$/, ''));
  }

  onClear() {
    this.enter('');
  }

  private enter(text: string) {
    this.text.set(text);
    this.numberEntered.emit(text);
  }
}
