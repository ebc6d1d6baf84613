import { Component, computed, effect, type ElementRef, input, viewChild } from '@angular/core';
import { tipChoices, TipType } from '#records/review';
import { UiModule } from '#ui/controls';
import type { Feedback } from './feedback';

/** No tip, a share of the order's total, or an amount of the customer's own. */
@Component({
  selector: 'app-tip-choices',
  imports: [UiModule],
  template: `
    @let own = feedback();
    <h2>{{ heading() }}</h2>
    <div class="sv-help">Order total : {{ ordertotal() | price }}</div>
    <fieldset [disabled]="own.rated">
      <button [attr.aria-pressed]="own.tip.type === types.none" (click)="own.selectTip(types.none)"><b>No tip</b></button>
      @for (share of shares(); track share.type) {
        <button [attr.aria-pressed]="own.tip.type === share.type" (click)="own.selectTip(share.type, share.amount)">
          <b>{{ share.percent }}%</b> {{ share.amount | price }}
        </button>
      }
      @if (tipinputmode) {
        <label class="own">
          <b>{{ ownLabel() }}</b>
          <input #field inputmode="decimal" placeholder="Amount" maxlength="4" [(ngModel)]="own.typed" (blur)="tipBlur()" />
        </label>
      } @else {
        @let amount = own.rated ? (own.tip.type === types.typed ? storedAmount() : 0) : own.typedAmount;
        <button class="own" [attr.aria-pressed]="own.tip.type === types.typed" (click)="own.selectTip(types.typed); tipinputmode = true">
          <b>{{ ownLabel() }}</b> {{ '$' + (amount ? (amount | number: '1.1-2') : 0) }}
        </button>
      }
    </fieldset>
    @if (!own.rated) {
      <div class="sv-help">Tips will be sent using payment method used to pay for the order.</div>
    }
  `,
  styleUrl: './tip-choices.component.scss',
})
export class TipChoicesComponent {
  readonly feedback = input.required<Feedback>();
  readonly heading = input.required<string>();
  readonly ownLabel = input.required<string>();
  readonly ordertotal = input.required<number>();
  readonly storedAmount = input<number>();

  protected tipinputmode = false;
  protected readonly types = TipType;
  protected readonly shares = computed(() => tipChoices(this.ordertotal()));
  private readonly field = viewChild<ElementRef<HTMLInputElement>>('field');

  constructor() {
    effect(() => this.field()?.nativeElement.focus());
  }

  protected tipBlur() {
    this.feedback().tipBlur();
    this.tipinputmode = false;
  }
}
