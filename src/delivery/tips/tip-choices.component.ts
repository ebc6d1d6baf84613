/*
 * Offers the tip choices for one party and reports a tap through `chosen`, without changing the
 * tip itself. The parent decides what the tap means and passes the result back as `tip`, which
 * marks the pressed button. The customer's own amount travels apart from it, as the raw text in
 * `typed`. Its button turns into an input when tapped, and back into a button when the input loses
 * focus.
 */
import { ChangeDetectionStrategy, Component, computed, effect, type ElementRef, input, model, output, viewChild } from '@angular/core';
import { tipChoices, type TipRecord, TipType } from '#records/review';
import { UiModule } from '#ui/controls';
import { digitsAndDots, ownAmount } from './feedback';

/** No tip, a share of the order's total, or an amount of the customer's own. */
@Component({
  selector: 'app-tip-choices',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <h2>{{ heading() }}</h2>
    <div class="sv-help">Order total : {{ ordertotal() | price }}</div>
    <fieldset [disabled]="rated()">
      <button [attr.aria-pressed]="tip().type === types.none" (click)="chosen.emit({ type: types.none, amount: null })">
        <b>No tip</b>
      </button>
      @for (share of shares(); track share.type) {
        <button [attr.aria-pressed]="tip().type === share.type" (click)="chosen.emit(share)">
          <b>{{ share.percent }}%</b> {{ share.amount | price }}
        </button>
      }
      @if (tipinputmode) {
        <label class="own">
          <b>{{ ownLabel() }}</b>
          <input #field inputmode="decimal" placeholder="Amount" maxlength="4" [(ngModel)]="typed" (blur)="tipBlur()" />
        </label>
      } @else {
        @let amount = rated() ? (tip().type === types.typed ? storedAmount() : 0) : typedAmount();
        <button
          class="own"
          [attr.aria-pressed]="tip().type === types.typed"
          (click)="chosen.emit({ type: types.typed, amount: null }); tipinputmode = true"
        >
          <b>{{ ownLabel() }}</b> {{ '$' + (amount ? (amount | number: '1.1-2') : 0) }}
        </button>
      }
    </fieldset>
    @if (!rated()) {
      <div class="sv-help">Tips will be sent using payment method used to pay for the order.</div>
    }
  `,
  styleUrl: './tip-choices.component.scss',
})
export class TipChoicesComponent {
  readonly tip = input.required<TipRecord>();
  /**
   * Kept as text, because a half-typed amount such as "." has no number yet.
   */
  readonly typed = model.required<string>();
  readonly rated = input(false);
  readonly heading = input.required<string>();
  readonly ownLabel = input.required<string>();
  readonly ordertotal = input.required<number>();
  /**
   * Shown on the own-amount button once rated, and only if the stored type is `typed`; after any
   * other choice that button shows $0.
   */
  readonly storedAmount = input<number>();
  readonly chosen = output<Pick<TipRecord, 'type' | 'amount'>>();

  /**
   * A plain field is enough under OnPush, because it changes only in handlers of this template's
   * own events, which mark the view for checking.
   */
  protected tipinputmode = false;
  protected readonly types = TipType;
  protected readonly shares = computed(() => tipChoices(this.ordertotal()));
  /**
   * Undefined while the text is no amount, and the button then shows $0.
   */
  protected readonly typedAmount = computed(() => ownAmount(this.typed()));
  private readonly field = viewChild<ElementRef<HTMLInputElement>>('field');

  constructor() {
    // The input exists only in input mode. The query signal changes when it is rendered, which
    // runs the effect again and moves the focus into it.
    effect(() => this.field()?.nativeElement.focus());
  }

  protected tipBlur() {
    // Cleans the text before the button shows it: "3a" becomes "3", and "5,00" becomes "5.00".
    this.typed.update(digitsAndDots);
    this.tipinputmode = false;
  }
}
