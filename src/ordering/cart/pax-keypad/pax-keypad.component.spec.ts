import { expect, it } from 'vitest';
import { Person } from '#testing';
import { PaxKeypadComponent } from './pax-keypad.component';

it.each([
  ['85', [{ data: { pax: 85 }, role: 'confirm' }]],
  ['-0123.45', [{ data: { pax: 123 }, role: 'confirm' }]],
  ['0', []],
  ['many', []],
])('answers a typed "%s" only with a count from 1 to 999', (value, closings) => {
  const person = new Person();
  const keypad = new PaxKeypadComponent(person.dialogs);
  keypad.inputchange({ value });
  keypad.confirm(keypad.enterpeople);
  expect(person.closings).toEqual(closings);
});

it('pages up to seventy', () => {
  const keypad = new PaxKeypadComponent(new Person().dialogs);
  for (let taps = 0; taps < 9; taps++) keypad.doPage('next');
  expect([keypad.numbers[0], keypad.numbers.at(-1)]).toEqual([61, 70]);
});
