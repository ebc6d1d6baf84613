import { moneyText } from '#records';
import { type Sale, saleTotals } from '#records/sale';

export const goneText = (name: string) => `${name} is not available now and was taken out.`;

/** For a cart that the shop no longer sells as it was shown. `sale` is what it has become. */
export function changeAlert(sale: Sale, gone: string[]) {
  const sentences = [
    ...gone.map(goneText),
    sale.entry.item.length && `Your order now comes to ${moneyText(saleTotals(sale).total)}.`,
    'Nothing has been ordered or charged yet.',
  ];
  return { header: gone.length ? 'The menu has changed' : 'The price has changed', message: sentences.filter(Boolean).join('\n') };
}
