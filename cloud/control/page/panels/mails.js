import { clearButton, clock, element, empty, quiet } from '../elements.js';

export const title = 'Mails';
export const about = 'Invoices and reports as their recipient would see them. None leaves this machine.';
export const tools = clearButton;

/** The mails that are unfolded stay so when another arrives. */
const unfolded = new Set();

function card({ id, from, dest, subject, content, pictures = {}, time }) {
  const srcdoc = content.replace(/"cid:(\w+)"/g, (_, name) => `"data:image/png;base64,${pictures[name]}"`);
  const heading = element('div', {}, element('b', {}, subject), quiet(`To ${dest} · from ${from}`));
  const details = element('details.card', { open: unfolded.has(id) }, element('summary.spread.padded', {}, heading, clock(time)));
  details.addEventListener('toggle', () => {
    details.querySelector('iframe')?.remove();
    if (!details.open) return void unfolded.delete(id);
    unfolded.add(id);
    details.append(element('iframe', { title: subject, sandbox: 'allow-popups allow-popups-to-escape-sandbox', srcdoc }));
  });
  return details;
}

export const show = mails => (mails.length ? element('div.stack', {}, mails.toReversed().map(card)) : empty('No mail has been sent yet.'));
