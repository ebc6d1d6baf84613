/*
 * Shows a `CashCount` as number fields, with the worth of what is typed beside them. Typing
 * changes the given object in place and then fires `typed`, which carries no value: the parent
 * reads its own object again. Turning the mouse wheel over a field takes the focus away, because
 * browsers may otherwise change the number in it.
 */
import { Component, input, output } from '@angular/core';
import { type Denomination, roundToCent } from '#records';
import { UiModule } from '#ui/controls';
import { captionOf, type CashCount, worthOf } from '../cash/count';
import { DollarsPipe } from '../saleresult/screen/dollars.pipe';

/** A field for each note and coin, and one for the rest. It types into the count that it is given. */
@Component({
  selector: 'app-cash-count',
  imports: [UiModule, DollarsPipe],
  template: `
    @for (piece of count().pieces; track piece) {
      <label>
        <b>{{ captionOf(piece) }}</b>
        <span aria-hidden="true">x</span>
        <input
          #field
          type="number"
          inputmode="numeric"
          min="0"
          placeholder="0"
          [attr.aria-label]="captionOf(piece)"
          [disabled]="disabled()"
          [readOnly]="readonly()"
          [ngModel]="piece.count"
          (ngModelChange)="countPieces(piece, $event)"
          (focus)="field.select()"
          (wheel)="field.blur()"
        />
        <span class="sv-money">{{ worthOf(piece) | dollars }}</span>
      </label>
    }
    <label>
      <b>Other Cash</b>
      <span aria-hidden="true">$</span>
      <input
        #other
        type="number"
        inputmode="decimal"
        step="0.01"
        placeholder="0"
        aria-label="Other Cash"
        [disabled]="disabled()"
        [readOnly]="readonly()"
        [ngModel]="count().other"
        (ngModelChange)="count().other = $event; typed.emit()"
        (wheel)="other.blur()"
      />
      <span class="sv-money">{{ roundToCent(count().other ?? 0) | dollars }}</span>
    </label>
  `,
  styles: `
    label {
      display: grid;
      grid-template-columns: 5.5rem auto minmax(2.5rem, 1fr) minmax(5rem, auto);
      gap: var(--sv-8);
      align-items: center;
      margin-bottom: var(--sv-4);
    }
    input {
      min-width: 0;
      min-height: 44px;
      padding-inline: var(--sv-8);
      border: 1.5px solid var(--sv-edge);
      border-radius: var(--sv-r-s);
      background: var(--sv-surface);
      text-align: center;

      &:read-only {
        border-color: transparent;
        background: var(--sv-sunken);
      }
    }
    span {
      min-width: 1ch;
      text-align: end;
    }
  `,
})
export class CashCountComponent {
  /**
   * Whoever passes this must own it, since typing writes into it. `countOf` makes such a count,
   * apart from what is stored.
   */
  readonly count = input.required<CashCount>();
  readonly disabled = input(false);
  readonly readonly = input(false);
  readonly typed = output();

  /**
   * A template reaches just the members of its class, so the imported functions are put on it.
   */
  protected readonly captionOf = captionOf;
  protected readonly worthOf = worthOf;
  protected readonly roundToCent = roundToCent;

  /** There are no half notes, and no fewer than none. */
  protected countPieces(piece: Denomination, typed: number | null) {
    // An emptied field stays null and is worth nothing, which differs from a typed 0. Of 2.7 the 2
    // remains, and -3 becomes 0.
    piece.count = typed === null ? null : Math.max(0, Math.trunc(typed));
    // Fired after the change, so that a listener who adds up finds the new number.
    this.typed.emit();
  }
}
