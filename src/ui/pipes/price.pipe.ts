import { Pipe, type PipeTransform } from '@angular/core';
import { moneyText } from '#records';

/** Dollars as "$1,234.50" or "-$9.60"; as an `extra`, "+ $3.00" or "- $1.00". No amount gives no text. */
@Pipe({ name: 'price' })
export class PricePipe implements PipeTransform {
  transform(amount: number | string | null | undefined, form?: 'extra'): string {
    if (amount == null || amount === '' || !Number.isFinite(Number(amount))) return '';
    const text = moneyText(amount).replace(/\B(?=(\d{3})+\.)/g, ',');
    return form === 'extra' ? text.replace(/^-?/, minus => `${minus || '+'} `) : text;
  }
}
