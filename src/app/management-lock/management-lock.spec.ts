import { expect, it, vi } from 'vitest';
import { DeviceClock, Held } from '#platform';
import { MINUTE_MS, type Shop, type UserProfile } from '#records';
import { deviceOn, projectWith, shop, user } from '#testing';
import { AuthDataService } from '../session/auth-data.service';
import { ManagementLock } from './management-lock';

class Screen {
  readonly lock = new ManagementLock(new Held());
}

const locked: Shop = { POS_options: { lockCancelOrder: true } };

it.each<{ who: UserProfile['shopowner']; settings?: Shop; password?: string; asked: boolean[] }>([
  { who: 'owner', asked: [false, true, false, true] },
  { who: 'manager', asked: [false, true, false, true] },
  { who: 'staff', asked: [true, true, true, true] },
  { who: 'owner', password: '', asked: [false, false, false, false] },
  { who: 'owner', settings: {}, asked: [false, false, false, false] },
])('asks as $asked, by the time since the sign-in and the last entry: %j', async ({ who, settings = locked, password = '1234', asked }) => {
  const project = await projectWith({
    'list/cafe1': shop({ members: ['sam'], ...settings }),
    'list/cafe1/private/codes': { password_manage: password },
    'user/sam': user({ shopkey: 'cafe1', shopowner: who }),
  });
  const device = await deviceOn(project, { uid: 'sam', session: true });
  await expect.poll(() => device.get(AuthDataService).codes).toBeDefined();
  let later = 0;
  vi.spyOn(device.get(DeviceClock), 'now').mockImplementation(() => new Date(Date.now() + later));

  const { person } = device;
  const { lock } = device.make(Screen);
  const seen: boolean[] = [];
  for (const minutes of [1, 10, 9, 1]) {
    later += minutes * MINUTE_MS;
    const passing = lock.passes(true);
    seen.push(person.sees('alert'));
    if (person.sees('alert')) {
      await person.fill('1234');
      await person.tap('Confirm');
    }
    expect(await passing).toBe(true);
  }
  expect(seen).toEqual(asked);
});

it('takes the right password after a slip, and counts none before it is known', async () => {
  const project = await projectWith({
    'list/cafe1': shop({ members: ['sam'], ...locked }),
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
