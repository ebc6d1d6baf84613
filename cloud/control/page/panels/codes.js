import { button, clock, element, empty } from '../elements.js';

export const title = 'Sign-in codes';
export const about = 'What a phone would get by text message. A code works once, for ten minutes.';

const card = ({ phoneNumber, code, time }) =>
  element(
    'article.card.padded',
    {},
    element('div.spread', {}, element('b', {}, phoneNumber), clock(time)),
    element(
      'div.spread',
      {},
      element('span.figure', {}, code),
      button('Copy', async ({ target }) => {
        await navigator.clipboard.writeText(code);
        target.textContent = 'Copied';
      }),
    ),
  );

export const show = codes =>
  codes.length ? element('div.grid', {}, codes.toReversed().map(card)) : empty('Sign in with a phone number, and its code appears here.');
