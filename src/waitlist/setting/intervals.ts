/*
 * Asks staff for a number of minutes, from a sheet of usual values or typed by hand, and gives
 * undefined when none was chosen.
 */
import type { Held } from '#platform';
import { askOnce, type Messages } from '#ui';

const USUAL_MINUTES = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 15, 20, 25, 30, 60];

/** Asks for the minutes that the estimate works with. */
export async function askForInterval(messages: Messages, held: Held): Promise<number | undefined> {
  const usual = USUAL_MINUTES.map(value => ({ text: `${value} minutes`, value }));
  const ask = () => messages.sheet({ header: 'Select an interval', buttons: ['Custom minutes', ...usual, 'Cancel'] });
  const chosen = await askOnce(held, 'interval', ask);
  if (chosen === 'Custom minutes') return setCustomInterval(messages, held);
  // "Cancel" comes back as its own text, so only a number counts as a choice.
  return typeof chosen === 'number' ? chosen : undefined;
}

async function setCustomInterval(messages: Messages, held: Held) {
  const typed = await askOnce(held, 'interval', () =>
    messages.prompt({
      header: 'Custom minutes',
      message: 'Please type custom minutes',
      field: { type: 'number', placeholder: 'number only - minutes' },
      ok: 'Set',
      // Uses the same parseInt as the result below, so what passes can be converted: "12.5" passes
      // and becomes 12, while text that does not begin with a number is refused.
      check: text => !Number.isNaN(parseInt(text, 10)) || 'The minutes should be a number.',
    }),
  );
  return typed === undefined ? undefined : parseInt(typed, 10);
}
