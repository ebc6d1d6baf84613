import { clearButton, clock, code, empty, table, tag } from '../elements.js';

export const title = 'Marketplace';
export const about = 'What shops have told the delivery marketplace about its orders.';
export const tools = clearButton;

export const show = calls =>
  calls.length
    ? table(calls.toReversed(), {
        Time: call => clock(call.time),
        Call: call => tag(call.action, 'good'),
        Shop: call => code(call.shopkey),
        Order: call => code(call.orderkey),
      })
    : empty('The marketplace has not been called yet.');
