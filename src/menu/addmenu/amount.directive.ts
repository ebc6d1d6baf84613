import { Directive, ElementRef } from '@angular/core';
import { type ControlValueAccessor, NG_VALUE_ACCESSOR } from '@angular/forms';
import { amountText, roundToCent } from '#records';

/** From here on, cents would make a price too long to be accepted. */
const TOO_LONG_FOR_CENTS = 1000;

/** A number field for dollars: 17.9 reads "17.90" whenever it is not being typed in. Its value is null while it is empty. */
@Directive({
  selector: 'input[appAmount]',
  providers: [{ provide: NG_VALUE_ACCESSOR, useExisting: AmountDirective, multi: true }],
  host: {
    type: 'number',
    step: 'any',
    '(input)': 'tell(amount)',
    '(blur)': 'amount !== null && writeValue(amount)',
    // The cursor would stand behind "0.00", and make "4" a 0.004.
    '(click)': 'amount === 0 && field.select()',
  },
})
export class AmountDirective implements ControlValueAccessor {
  protected tell: (amount: number | null) => void = () => undefined;
  protected readonly field: HTMLInputElement;

  constructor(element: ElementRef<HTMLInputElement>) {
    this.field = element.nativeElement;
  }

  protected get amount() {
    return this.field.value === '' ? null : Number(this.field.value);
  }

  writeValue(amount: number | null | undefined) {
    const showsCents = amount != null && amount === roundToCent(amount) && Math.abs(amount) < TOO_LONG_FOR_CENTS;
    this.field.value = showsCents ? amountText(amount) : String(amount ?? '');
  }

  registerOnChange(tell: (amount: number | null) => void) {
    this.tell = tell;
  }

  registerOnTouched() {}

  setDisabledState(disabled: boolean) {
    this.field.disabled = disabled;
  }
}

@Directive({ selector: 'input[appAmount], input[type=number]', host: { '(wheel)': 'numberInputOnWheelPreventChange($event)' } })
export class NumberWheelDirective {
  /** A number field that has the focus would count with the wheel instead of letting the screen scroll. */
  protected numberInputOnWheelPreventChange(event: Event) {
    (event.currentTarget as HTMLElement).blur();
    event.stopPropagation();
  }
}
