import { button, code, element, empty, table, tag } from '../elements.js';

export const title = 'Switches';
export const about = 'Make the cloud refuse or dawdle, and see what the screens do then.';

const activities = { write: 'Writes', read: 'Reads and live queries', function: 'Functions', file: 'Files', mail: 'Mails' };
const outcomes = { refuse: 'Refuse', '': 'Only delay' };
const outcomesOfFunctions = {
  ...outcomes,
  cut: 'Run, then cut the line',
  empty: 'Answer nothing',
  decline: 'Run, but the bank declines a refund',
};
const examples = { write: 'order', read: 'list/*/menu', function: 'sendNoti', file: 'menu', mail: 'anna@example.com' };

const options = choices => Object.entries(choices).map(([value, text]) => element('option', { value }, text));
const field = (label, control) => element('label', {}, label, control);

export function tools(act) {
  const activity = element('select', { onchange: offerWhatFits }, options(activities));
  const target = element('input');
  const outcome = element('select');
  const seconds = element('input', { type: 'number', min: 0, max: 600, step: 0.1, placeholder: 'none' });
  const times = element('input', { type: 'number', min: 1, placeholder: 'always' });

  function offerWhatFits() {
    outcome.replaceChildren(...options(activity.value === 'function' ? outcomesOfFunctions : outcomes));
    target.placeholder = `all, or e.g. ${examples[activity.value]}`;
  }

  function onsubmit(event) {
    event.preventDefault();
    const delayMs = seconds.valueAsNumber * 1000;
    void act('add', { activity: activity.value, target: target.value, outcome: outcome.value, delayMs, times: times.valueAsNumber });
  }

  offerWhatFits();
  return element(
    'form.card.padded',
    { onsubmit },
    field('What', activity),
    field('Path or name', target),
    field('Outcome', outcome),
    field('Delay in seconds', seconds),
    field('How often', times),
    element('button.main', {}, 'Switch on'),
  );
}

export const show = (switches, act) =>
  switches.length
    ? table(switches, {
        What: entry => element('b', {}, activities[entry.activity]),
        'Path or name': entry => (entry.target ? code(entry.target) : 'All'),
        Outcome: entry => tag(outcomesOfFunctions[entry.outcome ?? ''], entry.outcome && 'bad'),
        Delay: entry => (entry.delayMs ? `${entry.delayMs / 1000} s` : 'None'),
        'How often': entry => (entry.times ? `${entry.times} more` : 'Always'),
        '': entry => button('Switch off', () => act('remove', { id: entry.id })),
      })
    : empty('No switch is on: the cloud behaves.');
