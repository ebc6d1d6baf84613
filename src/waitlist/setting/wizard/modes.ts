/*
 * Supplies the wizard with the wait modes it offers and the paragraphs that explain them.
 */
import type { WaitMode } from '#records';

/**
 * `mode` is the value that belongs to the records, the rest is text for people. `listed` and
 * `title` differ only for `auto`. The figures in the explanations are plain text tied to no
 * constant, so a changed rule needs its wording changed here too. The 30 minutes in the first
 * example are three intervals of 10: two teams waiting and the next customer.
 */
export const WAIT_MODES: { mode: WaitMode; listed: string; title: string; explanation: string[] }[] = [
  {
    mode: 'variable',
    listed: 'Variable Wait Time',
    title: 'Variable Wait Time',
    explanation: [
      'Variable Wait Time interval is the time each team is allocated in the queue.',
      'If you set it to 10 minutes, each team will be given a 10-minute time interval.',
      'For example, if you set a 10-minute wait time and there are 2 teams waiting, the next customer will be assigned a 30-minute waiting time.',
    ],
  },
  {
    mode: 'fixed',
    listed: 'Fixed Wait Time',
    title: 'Fixed Wait Time',
    explanation: [
      'Fixed Wait Time interval is the predetermined duration assigned to each team in the queue.',
      "If you set it to 30 minutes, the next customer's estimated time will be displayed as 30 minutes.",
    ],
  },
  {
    mode: 'auto',
    listed: 'Auto Calculation',
    title: 'Auto-Calculated Time',
    explanation: [
      'Auto-Calculated Estimate Time shows the average confirmed minimum time when there are at least 5 confirmed waitlists within 1 hour.',
      'It displays the selected default interval time if fewer than five are confirmed.',
    ],
  },
  { mode: 'off', listed: 'Off', title: 'Off', explanation: ['Off - Do not display estimated time on customer waitlist and SMS.'] },
];
