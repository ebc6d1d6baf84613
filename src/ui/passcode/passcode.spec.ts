/*
 * Asks passcode questions through `askPasscode` while a `Person` types and taps, then compares the
 * answer and the toasts. The question is left pending during the entry, since awaiting it first
 * would wait for a tap that never comes.
 */
import { expect, it } from 'vitest';
import { Person } from '#testing';
import { askPasscode } from './passcode';

/**
 * Hands the verdict back unchanged, so a wrong code leads to the `wrong` toast and no try is
 * refused.
 */
const tries = { judge: (isRight: boolean) => isRight };

async function enter(person: Person, typed: string) {
  await person.fill(typed);
  await person.tap('Confirm');
}

// Rows without `answer` expect undefined. Codes are compared as text: 1234 becomes "1234" and
// matches, while "123" differs from "0123".
it.each([
  { why: 'takes the digits of a stored number', question: { code: 1234, tries }, typed: '1234', answer: 'Confirm', toasts: [] },
  { why: 'minds a leading zero', question: { code: '0123', tries }, typed: '123', toasts: ['Wrong password'] },
  { why: 'takes nothing where no code is set', question: { code: undefined, tries }, typed: '', toasts: ['Wrong password'] },
  { why: 'can refuse in silence', question: { code: '1', tries, wrong: false as const }, typed: '2', toasts: [] },
  { why: 'says why a try does not count', question: { code: '1', tries: { judge: () => 'Wait.' } }, typed: '1', toasts: ['Wait.'] },
  { why: 'says why it could not check', question: { verify: async () => 'No connection.' }, typed: '1', toasts: ['No connection.'] },
])('the passcode question $why', async ({ question, typed, answer, toasts }) => {
  const person = new Person();
  const asked = askPasscode(person.messages, question);
  await enter(person, typed);
  expect([await asked, person.toasts]).toEqual([answer, toasts]);
});

it('can stay open for another try', async () => {
  const person = new Person();
  // The right code is judged twice, before and after the form closes, but only 1111 brings a
  // toast.
  const asked = askPasscode(person.messages, { code: '1234', tries, staysOpen: true });
  await enter(person, '1111');
  await enter(person, '1234');
  expect([await asked, person.toasts]).toEqual(['Confirm', ['Wrong password']]);
});

it('lets nobody through when it is withdrawn during the check', async () => {
  const person = new Person();
  // Set only once `verify` runs, so the entry must come before `confirm(true)`.
  let confirm!: (right: boolean) => void;
  const asked = askPasscode(person.messages, { verify: () => new Promise(resolve => (confirm = resolve)) });
  await enter(person, '1234');
  asked.dismiss();
  confirm(true);
  expect(await asked).toBeUndefined();
});
