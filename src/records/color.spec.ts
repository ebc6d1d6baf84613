import { expect, it } from 'vitest';
import { getTextColorLight } from './color';

it.each([
  ['#808080', false],
  ['#7F7F7F', true],
  ['#0000ff', true],
  ['#00ff00', false],
  ['rgba(20, 30, 200, 0.5)', true],
  ['red', false],
  ['', false],
])('text on "%s" is white: %s', (color, isWhite) => expect(getTextColorLight(color)).toBe(isWhite));
