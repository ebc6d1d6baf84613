/*
 * Checks drawPaper on jobs read by readJob, mostly by the height of the picture, which shows how
 * many rows were drawn.
 */
import { expect, it } from 'vitest';
import { drawPaper } from './draw-paper';
import { readJob } from './read-job';

const drawn = (job: string, columns = 30) => drawPaper(readJob(Buffer.from(job)), columns);
const heightOf = (svg: string) => Number(/height="(\d+)"/.exec(svg)?.[1]);

// Sixteen Korean letters need 32 columns; 31 letters of double width need 62, at 15 letters a row.
it.each([
  { text: 'x'.repeat(30), rows: 1 },
  { text: 'x'.repeat(31), rows: 2 },
  { text: '치'.repeat(16), rows: 2 },
  { text: `\x1d!\x10${'x'.repeat(31)}`, rows: 3 },
])('$text takes $rows rows of 30 columns', ({ text, rows }) =>
  expect(heightOf(drawn(`${text}\n`))).toBe(heightOf(drawn('\n'.repeat(rows)))),
);

it('makes no markup of what was printed', () => expect(drawn('<script>\n')).not.toMatch(/script|><</));

it.each(['\x1d(k\x03\x001Q0', '\x1dkH', '\x1dv0\0\0\0\x05', '\x1b', '\x1bd\x7f'.repeat(100_000)])(
  'draws what it can of a broken job',
  job => expect(heightOf(drawn(job))).toBeLessThan(31_000),
);
