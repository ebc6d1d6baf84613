import { button, clearButton, clock, code, element, empty, table, tag } from '../elements.js';

export const title = 'Marketplace';
export const about = 'Send a shop an order from the delivery marketplace, and see what shops have told the marketplace.';

const shop = element('select');

export const tools = act =>
  element(
    'form.card.padded',
    {},
    element('label', {}, 'Shop', shop),
    button('Send a takeaway order', () => act('send', { shopkey: shop.value, pickup: 'pickup' })),
    button('Send a delivery order', () => act('send', { shopkey: shop.value, pickup: 'delivery' })),
    clearButton(act),
  );

export function show({ shops, calls }) {
  const chosen = shop.value;
  shop.replaceChildren(...shops.map(({ id, name }) => element('option', { value: id, selected: id === chosen }, name)));
  return calls.length
    ? table(calls.toReversed(), {
        Time: call => clock(call.time),
        Call: call => tag(call.action, 'good'),
        Shop: call => code(call.shopkey),
        Order: call => code(call.orderkey),
        Reason: call => call.cancelReason ?? '',
      })
    : empty('The marketplace has not been called yet.');
}
