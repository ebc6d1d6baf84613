import { expect, it } from 'vitest';
import { maskedName } from './author';

it.each([
  [null, '*****'],
  ['Jo', '*****'],
  ['Tom', 'To*'],
  ['Amelia Wrights', 'Am********'],
])('the author %s is shown as %s, also once that is stored', (name, shown) =>
  expect([name, shown].map(maskedName)).toEqual([shown, shown]),
);
