import { clock, code, element, empty, quiet, table, tag } from '../elements.js';

export const title = 'Writes';
export const about = 'The latest writes of every client, newest first. A screen that writes in a loop shows here at once.';

const MOST_ROWS = 200;
const abridged = (names, most) => (names.length > most ? [...names.slice(0, most), `and ${names.length - most} more`] : names);

export const show = writes =>
  writes.length
    ? table(writes.slice(-MOST_ROWS).reverse(), {
        Time: write => clock(write.time),
        Documents: write => [
          ...abridged(write.paths, 3).map(path => element('div', {}, code(path))),
          quiet(abridged(write.fields, 8).join(', ')),
        ],
        Client: write => [element('b', {}, write.uid ?? 'Not signed in'), quiet(write.client)],
        Outcome: write => (write.refused ? tag('Refused', 'bad') : tag('Stored', 'good')),
      })
    : empty('No client has written anything yet.');
