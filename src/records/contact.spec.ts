import { expect, it } from 'vitest';
import { emailError } from './email';
import { dialNumber, normalisePhone } from './phone';

it.each(['0412345678', '0412 345-678', '412345678', '61412345678', '610412345678', '+61 (0)412 345 678', '(+61) 412.345.678'])(
  '%s is stored as +61412345678',
  typed => expect(normalisePhone(typed)).toBe('+61412345678'),
);

it.each([
  ['(07) 3000 1234', '+61730001234', '0730001234'],
  ['+44 20 7946 0000', '+442079460000', '+442079460000'],
  ['1300 123 456', '1300123456', '1300123456'],
  [null, '', ''],
])('%s is stored as %s and dialled as %s', (typed, ...forms) => expect([normalisePhone(typed), dialNumber(typed)]).toEqual(forms));

it.each([
  ['', false],
  ['ann@gmail.com', false],
  ['ann@bigpond.com.au', false],
  ['ann@gmail', true],
  ['ann lee@gmail.com', true],
  ['ann@gmial.con', '.con'],
  ['Ann@Hotmial.com', 'hotmial'],
  ['ann@gmail.com.au', 'gmail.com.au'],
])('the address "%s" has the error %j', (text, error) => expect(emailError(text)).toBe(error));
