import { button, clearButton, clock, code, element, empty, tag } from '../elements.js';

export const title = 'Paper';
export const about = 'What the printers print. Give a network printer of a shop the address below.';

const WIDTHS = [48, 42, 32, 30];
let columns = WIDTHS[0];
/** By the code page that has their letters. */
const KINDS = { cp949: 'Korean', cp936: 'Chinese', cp950: 'Chinese, traditional', cp932: 'Japanese' };
let madeFor = 'cp949';

/** Each job's picture, by the time it came, so that a new job does not redraw the others. */
let sheets = new Map();

async function draw(picture) {
  const body = JSON.stringify({ id: Number(picture.dataset.id), columns, madeFor });
  const { svg, text } = await (await fetch('/control/api/servora/paper/draw', { method: 'POST', body })).json();
  if (svg) Object.assign(picture, { src: `data:image/svg+xml,${encodeURIComponent(svg)}`, alt: text });
}

function sheetOf({ id, text }) {
  const picture = element('img.sheet', { alt: text });
  picture.dataset.id = id;
  void draw(picture);
  return picture;
}

export function tools(act) {
  const widths = WIDTHS.map(width => element('option', { value: width, selected: width === columns }, `${width} columns`));
  const kinds = Object.entries(KINDS).map(([value, name]) => element('option', { value, selected: value === madeFor }, `${name} printers`));
  const choice = (ariaLabel, options, choose) =>
    element(
      'select',
      { ariaLabel, onchange: ({ target }) => (choose(target.value), sheets.forEach(picture => void draw(picture))) },
      options,
    );
  return element(
    'div.spread',
    {},
    choice('Made for', kinds, value => (madeFor = value)),
    choice('Paper width', widths, value => (columns = Number(value))),
    clearButton(act),
  );
}

function slip(job) {
  const signals = [job.beep && tag('Beep'), job.drawer && tag('Drawer opens', 'good')];
  const caption = element('div.spread', { title: `${job.size} bytes` }, code(job.printer), signals, clock(job.at));
  return element('div.stack', {}, caption, sheets.get(job.at + job.id) ?? element('div.card.padded.quiet', {}, 'No paper'));
}

export function show({ address, on, jobs }, act) {
  sheets = new Map(jobs.filter(({ text }) => text.trim()).map(job => [job.at + job.id, sheets.get(job.at + job.id) ?? sheetOf(job)]));
  const state = element('span', {}, tag(on ? 'On' : 'Off', on ? 'good' : 'bad'), ' ', code(address));
  const power = button(on ? 'Switch off' : 'Switch on', () => act('power', { on: !on }));
  return element(
    'div.stack',
    {},
    element('div.card.padded.spread', {}, state, power),
    jobs.length ? element('div.sheets', {}, jobs.toReversed().map(slip)) : empty('Nothing has been printed yet.'),
  );
}
