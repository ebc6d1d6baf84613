/** `element('p.quiet', { title }, …children)`. Texts stay texts, so nothing that a client sent becomes markup. */
export function element(selector, properties = {}, ...children) {
  const [name, ...classes] = selector.split('.');
  const made = Object.assign(document.createElement(name), properties);
  made.classList.add(...classes);
  made.append(...children.flat().filter(child => child != null && child !== false));
  return made;
}

export const button = (text, onclick) => element('button', { type: 'button', onclick }, text);
export const clearButton = act => button('Clear', () => act('clear'));
export const code = text => element('code', {}, text);
export const quiet = text => element('div.quiet', {}, text);
export const empty = text => element('p.empty', {}, text);

/** `mood` is "good", "bad" or "plain". */
export const tag = (text, mood = 'plain') => element(`span.tag.${mood}`, {}, text);

export const clock = time => element('time', {}, new Date(time).toLocaleTimeString('en-GB'));

/** `columns` gives for each heading what a row shows below it. */
export function table(rows, columns) {
  const head = Object.keys(columns).map(heading => element('th', {}, heading));
  const body = rows.map(row => element('tr', {}, ...Object.values(columns).map(cell => element('td', {}, cell(row)))));
  return element('div.card.scrolls', {}, element('table', {}, element('thead', {}, element('tr', {}, head)), element('tbody', {}, body)));
}
