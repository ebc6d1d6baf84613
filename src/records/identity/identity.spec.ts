/*
 * Runs sample names and addresses through the account rules, comparing whole lists.
 */
import { expect, it } from 'vitest';
import { isAccountEmail, nameFault } from '.';

// Blanks alone count as the number 0, hence "numberonly"; "-5" is below 0 and fails on its hyphen
// instead.
it.each([
  ['short', ['A']],
  ['numberonly', ['123', ' 12 ', '   ', '1e3', '0x1F']],
  ['charaprob', ['Mary-Ann', 'Zoë', '__', '-5']],
  [false, ['Al', 'Jo_2 Lee', '12 34', '_1']],
])('finds the fault %s in the names %j', (fault, names) => expect(names.map(nameFault)).toEqual(names.map(() => fault)));

it('tells well-formed addresses from others', () => {
  const good = ['jo.lee+1@mail.example.com', 'a.b@c.au', 'a@[10.0.0.1]', '"jo lee"@c.com'];
  expect([...good, 'jo@example.c', 'jo..lee@example.com', 'jo lee@example.com'].filter(isAccountEmail)).toEqual(good);
});
