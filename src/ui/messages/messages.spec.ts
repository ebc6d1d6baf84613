/*
 * Checks the wording and answers of `Messages` through a simulated `Person`, who taps, fills in
 * and sees what is shown. The first table covers escaping; the rest covers toasts that replace or
 * wait for each other, answers to questions, and notices that end. Most tests start a question,
 * act as the person, and only then await the answer.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { Held } from '#platform';
import { Person } from '#testing';
import { htmlOf, rich } from '#records/markup';
import { askOnce } from './while-shown';

let person: Person;
beforeEach(() => void (person = new Person()));
afterEach(() => void vi.restoreAllMocks());

// Plain text is escaped whole and its line break becomes `<br>`. In a `rich` template the inserted
// values are escaped, 0 is kept, null leaves nothing, and nested `rich` pieces are joined without
// commas.
it.each([
  ['<img onload="x">\nnext', '&#60;img onload&#61;&#34;x&#34;&#62;<br>next'],
  [rich`<b>${'<i>'}</b> ${0}${null}`, '<b>&#60;i&#62;</b> 0'],
  [rich`${['A&B', 'C'].map(name => rich`${name}<br>`)}`, 'A&#38;B<br>C<br>'],
])('only the markup of the app itself survives in %j', (wording, html) => expect(htmlOf(wording)).toBe(html));

describe('Messages', () => {
  it("shows one toast at a time, with its screen's defaults", async () => {
    const first = person.messages.toast('Added', { button: 'Cart' });
    // The derived `Messages` shares the current toast with the first, so this pushes "Added" away.
    // An undefined `duration` leaves the 2200 in force, and the dark colour comes from the basic
    // defaults.
    const second = person.messages.withDefaults({ toast: { duration: 2200 } }).toast('Saved', { duration: undefined, button: 'Undo' });
    expect(await first.closed).toBe(false);
    expect(person.saw('toast')[1]).toMatchObject({ color: 'dark', duration: 2200 });
    await person.tap('Undo');
    expect(await second.closed).toBe(true);
  });

  it('keeps late news back until the toast that pushed the first away has gone too', async () => {
    person.messages.toast('Confirmed');
    const told = person.messages.toastInTurn('Mail sent');
    const failure = person.messages.toast('Not saved');
    // Lets pending promises run, so that "Mail sent" would show up here if it waited for the first
    // toast only.
    await new Promise(resolve => setTimeout(resolve));
    expect(person.toasts).toEqual(['Confirmed', 'Not saved']);
    failure.dismiss();
    await told;
    expect(person.toasts.at(-1)).toBe('Mail sent');
  });

  // The answer `false` of "OFF" must stay distinct from the `undefined` of a cancelled sheet.
  it.each([
    ['USB', 'USB'],
    ['OFF', false],
    ['Cancel', undefined],
  ])('answers a tap on %s with %s', async (text, answer) => {
    const asked = person.messages.sheet({ buttons: ['USB', { text: 'OFF', value: false }, 'Cancel'] });
    await person.tap(text);
    expect(await asked).toBe(answer);
  });

  it('confirms once for a double tap, and not when the question is withdrawn', async () => {
    const ask = () => person.messages.confirm({ header: 'Refund?', ok: 'Yes' });
    // The second call finds the same question still coming in and settles as cancelled, hence one
    // alert and the answers true and false.
    const twice = Promise.all([ask(), ask()]);
    await person.tap('Yes');
    expect(await twice).toEqual([true, false]);

    const withdrawn = ask();
    withdrawn.dismiss();
    expect(await withdrawn).toBe(false);
    expect(person.alerts).toEqual(['Refund?', 'Refund?']);
  });

  it('takes the answer of somebody who leaves while the question fades out, and none from a question that leaving withdrew', async () => {
    const held = new Held();
    let fadedOut!: (answer: number) => void;
    const fading = Object.assign(new Promise<number>(resolve => (fadedOut = resolve)), { dismiss: () => undefined });
    const answered = askOnce(held, 'reason', () => fading);
    const withdrawn = askOnce(held, 'refund', () => person.messages.confirm({ header: 'Refund?' }));
    held.releaseAll();
    // Answers after the release, and with 0, so a falsy answer must not be mistaken for none.
    fadedOut(0);
    expect(await Promise.all([answered, withdrawn])).toEqual([0, undefined]);
  });

  // A single "OK" makes an alert a notice, so a tap outside answers "OK". `confirm` has two
  // buttons, so the same tap gives false.
  it('takes a notice as read when it is tapped away, but no question as answered', async () => {
    const notice = person.messages.alert({ header: 'Already paid' });
    await person.tapOutside();
    const question = person.messages.confirm({ header: 'Refund?' });
    await person.tapOutside();
    expect(await Promise.all([notice, question])).toEqual(['OK', false]);
  });

  it('keeps a prompt open until its check is content', async () => {
    const asked = person.messages.prompt({ check: text => text.length === 4 || 'Four digits, please.' });
    // The field is still empty, so the check returns its text, which appears as a toast while the
    // alert stays.
    await person.tap('OK');
    expect([person.sees('alert'), person.toasts]).toEqual([true, ['Four digits, please.']]);
    await person.fill('1234');
    await person.tap('OK');
    expect(await asked).toBe('1234');
  });

  it('ends a loading notice when the work fails', async () => {
    // The error must reach the caller, and the notice must be gone by then, because `while` awaits
    // its closing before it rethrows.
    await expect(person.messages.while(() => Promise.reject(new Error('refused')))).rejects.toThrow('refused');
    expect([person.saw('loading').length, person.sees('loading')]).toEqual([1, false]);
  });
});
