import { button, clock, element, empty } from '../elements.js';

export const title = 'Sign-in codes';
export const about = 'What a phone would get by text message. A code works once, for ten minutes.';

export function tools(act) {
  const who = element('input', { required: true, placeholder: 'e.g. 0400 000 001' });
  const signOut = element('button', {}, 'Sign out everywhere');
  async function onsubmit(event) {
    event.preventDefault();
    if (await act('signOut', { who: who.value })) signOut.textContent = 'Signed out';
  }
  const label = element('label', {}, 'Lost or stolen device: phone number or e-mail of its account', who);
  return element('form.card.padded', { onsubmit }, label, signOut);
}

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
