/*
 * Checks that a failed lookup is told as a toast, and that only a real miss is told as an alert
 * about the card.
 */
import { expect, it } from 'vitest';
import { deviceOn, projectWith, shop, user } from '#testing';
import { CardSearch } from './card-search';

it('does not call a card unknown when it could not be looked up', async () => {
  const project = await projectWith({ 'list/cafe1': shop({ members: ['sam'] }), 'user/sam': user({ shopkey: 'cafe1' }) });
  const device = await deviceOn(project, { uid: 'sam', session: true });
  const check = () => device.get(CardSearch).byNumber('9001', '123');
  const allow = project.refuse('function', 'readGiftcard');
  await check();
  expect([device.person.alerts, device.person.toasts]).toEqual([[], [expect.stringContaining('could not be checked')]]);
  allow();
  await check();
  expect(device.person.alerts).toEqual([expect.stringContaining('does not exist')]);
  // Adds 20 misses to the one above, and the last of these 21 must be answered with the advice to
  // wait.
  for (let miss = 1; miss < 21; miss++) await check();
  expect(device.person.alerts.at(-1)).toContain('again tomorrow');
});
