import { clearButton, clock, element, empty, quiet } from '../elements.js';

export const title = 'Text messages';
export const about = "Waitlist notices and campaigns as a guest's phone would show them. None leaves this machine.";
export const tools = clearButton;

const withLinks = text =>
  text.split(/(https?:\/\/\S+)/).map((part, at) => (at % 2 ? element('a', { href: part, target: '_blank', rel: 'noopener' }, part) : part));

const card = ({ from, to, body, time }) =>
  element(
    'article.card.padded',
    {},
    element('div.spread', {}, element('b', {}, to), clock(time)),
    quiet(`From ${from}`),
    element('p.message', {}, withLinks(body)),
  );

export const show = messages =>
  messages.length ? element('div.grid', {}, messages.toReversed().map(card)) : empty('No text message has been sent yet.');
