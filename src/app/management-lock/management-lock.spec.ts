import { expect, it, vi } from 'vitest';
import { Held } from '#platform';
import type { UserProfile } from '#records';
import { deviceOn, projectWith, shop, user } from '#testing';
import { AuthDataService } from '../session/auth-data.service';
import { ManagementLock } from './management-lock';

class Screen {
  readonly lock = new ManagementLock(new Held());
}

it.each<{ who: UserProfile; isLocked?: boolean; isAsked: boolean }>([
  { who: { shopowner: 'owner' }, isAsked: false },
  { who: { shopowner: 'manager' }, isAsked: false },
  { who: { shopowner: 'staff', developer: true }, isAsked: false },
  { who: { shopowner: null }, isAsked: true },
  { who: { shopowner: 'staff' }, isAsked: true },
  { who: { shopowner: 'staff' }, isLocked: false, isAsked: false },
])('asks $who where something is locked ($isLocked): $isAsked', async ({ who, isLocked = true, isAsked }) => {
  const project = await projectWith({ 'list/cafe1': shop({ members: ['sam'] }), 'user/sam': user({ shopkey: 'cafe1', ...who }) });
  const device = await deviceOn(project, { uid: 'sam', session: true });
  const passing = device.make(Screen).lock.passes(isLocked);
  expect(device.person.sees('alert')).toBe(isAsked);
  if (isAsked) await device.person.tap('Cancel');
  expect(await passing).toBe(!isAsked);
});

it('takes the right password after a slip, and counts none before it is known', async () => {
  const project = await projectWith({
    'list/cafe1': shop({ members: ['sam'] }),
    'list/cafe1/private/codes': { password_manage: '1234' },
    'user/sam': user({ shopkey: 'cafe1', shopowner: 'staff' }),
  });
  const device = await deviceOn(project, { uid: 'sam', session: true });
  const authdata = device.get(AuthDataService);
  await expect.poll(() => authdata.codes).toBeDefined();
  const codes = vi.spyOn(authdata, 'codes', 'get').mockReturnValue(undefined);
  const passing = device.make(Screen).lock.passes(true);
  const { person } = device;
  for (const typed of ['1234', '1243', '1234']) {
    await person.fill(typed);
    await person.tap('Confirm');
    codes.mockRestore();
  }
  expect([await passing, person.toasts]).toEqual([true, [expect.stringContaining('cannot be checked'), 'Wrong password']]);
});
