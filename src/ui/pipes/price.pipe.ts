import { Pipe, type PipeTransform } from '@angular/core';

const dollars = new Intl.NumberFormat('en-AU', { style: 'currency', currency: 'AUD', signDisplay: 'negative' });

/** Dollars as "$1,234.50" or "-$9.60"; as an `extra`, "+ $3.00" or "- $1.00". No amount gives no text. */
@Pipe({ name: 'price' })
export class PricePipe implements PipeTransform {
  transform(amount: number | string | null | undefined, form?: 'extra'): string {
    const value = amount === '' ? NaN : Number(amount ?? NaN);
    if (!Number.isFinite(value)) return '';
    return form === 'extra' ? `${value < 0 ? '-' : '+'} ${dollars.format(Math.abs(value))}` : dollars.format(value);
  }
}
