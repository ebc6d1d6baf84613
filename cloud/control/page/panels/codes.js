import { button, clock, element, empty } from '../elements.js';

export const title = 'Sign-in codes';
export const about = 'What a phone would get by text message. A code works once, for ten minutes.';

export function tools(act) {
  const who = element('input', { required: true, placeholder: 'e.g. 0400 000 001' });
  const password = element('input', { type: 'password', autocomplete: 'new-password', placeholder: 'at least 6 characters' });
  const isDone = element('span.quiet', { role: 'status' });
  const form = element(
    'form.card.padded',
    { onsubmit: event => event.preventDefault() },
    element('label', {}, 'Phone number or e-mail of an account', who),
    element('label', {}, 'New password', password),
    action('Set password', 'setPassword', 'The password is changed. Devices that are signed in stay so.'),
    action('Sign out everywhere', 'signOut', 'Signed out everywhere.'),
    isDone,
  );

  function action(text, name, done) {
    return button(text, async () => {
      isDone.textContent = '';
      if (form.reportValidity() && (await act(name, { who: who.value, password: password.value }))) isDone.textContent = done;
    });
  }
  return form;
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
