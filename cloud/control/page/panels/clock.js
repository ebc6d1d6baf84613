import { button, code, element, table, tag } from '../elements.js';

export const title = 'Clock and jobs';
export const about =
  'Set the functions’ clock forward, and the jobs that come due run at once. Devices and stored dates keep the real time.';

const steps = { '5 minutes': 5, '1 hour': 60, '1 day': 1440, '1 week': 10_080 };

export const tools = act =>
  element(
    'div.spread',
    {},
    Object.entries(steps).map(([text, minutes]) => button(`+ ${text}`, () => act('advance', { minutes }))),
    button('Back to the real time', () => act('reset')),
  );

export const show = ({ minute, leadMinutes, jobs }) =>
  element(
    'div',
    {},
    element(
      'p',
      {},
      element('b', {}, new Date(minute).toLocaleString('en-GB', { dateStyle: 'full', timeStyle: 'short' })),
      ' ',
      leadMinutes ? tag(`${leadMinutes} minutes ahead`, 'bad') : tag('Real time', 'good'),
    ),
    table(jobs, {
      Job: job => code(job.name),
      Runs: job => (job.dailyAt ? `Daily at ${job.dailyAt}, ${job.timeZone}` : `Every ${job.everyMinutes} min`),
    }),
  );
