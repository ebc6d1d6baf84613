import { button, clearButton, clock, code, element, empty, table, tag } from '../elements.js';

export const title = 'Marketplace';
export const about = 'Send a shop an order from the delivery marketplace, and see what shops have told the marketplace.';
export const tools = clearButton;

const senders = (shops, act) =>
  table(shops, {
    Shop: shop => element('b', {}, shop.name),
    Send: ({ id }) =>
      element(
        'div.spread',
        {},
        button('Takeaway order', () => act('send', { shopkey: id, pickup: 'pickup' })),
        button('Delivery order', () => act('send', { shopkey: id, pickup: 'delivery' })),
      ),
  });

const log = calls =>
  calls.length
    ? table(calls.toReversed(), {
        Time: call => clock(call.time),
        Call: call => tag(call.action, 'good'),
        Shop: call => code(call.shopkey),
        Order: call => code(call.orderkey),
      })
    : empty('The marketplace has not been called yet.');

export const show = ({ shops, calls }, act) => element('div', {}, shops.length > 0 && senders(shops, act), element('p'), log(calls));
