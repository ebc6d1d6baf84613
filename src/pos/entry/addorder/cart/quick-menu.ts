/*
 * Asks staff for the name, price and quantity of a custom line, in a form opened under one fixed
 * key.
 */
import type { Held } from '#platform';
import { askOnce, type Messages } from '#ui';
import { QUICK_MENU } from './staff-lines';

/**
 * The fields start from `typed`, so a caller can show earlier entries again. Nothing is parsed or
 * checked here; the form's answer is returned as it comes.
 */
export function askForQuickLine(messages: Messages, held: Held, typed: Record<'itemname' | 'itemprice' | 'quantity', string>) {
  return askOnce(held, 'quick menu', () =>
    messages.form({
      header: QUICK_MENU,
      subHeader: 'Add a custom menu instantly',
      fields: {
        itemname: { label: 'Item Name', value: typed.itemname, attributes: { maxlength: 100 } },
        itemprice: {
          label: 'Item Price',
          type: 'number',
          placeholder: 'Item Price* (required)',
          value: typed.itemprice,
          attributes: { inputmode: 'decimal', step: 'any' },
        },
        quantity: {
          label: 'Quantity',
          type: 'number',
          placeholder: 'Quantity*',
          value: typed.quantity,
          attributes: { inputmode: 'numeric' },
        },
      },
      buttons: ['Cancel', 'Add'],
    }),
  );
}
