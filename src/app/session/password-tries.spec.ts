import { expect, it, onTestFinished, vi } from 'vitest';
import { HOUR_MS } from '#records';
import { deviceOn, projectWith, user } from '#testing';
import { PasswordTries } from './password-tries';

it("takes one code a minute after many wrong ones, also offline and on the person's next device, and forgets them in time", async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  onTestFinished(() => void vi.useRealTimers());
  const project = await projectWith({ 'user/sam': user() });
  const samsDevice = async () => {
    const device = await deviceOn(project, { uid: 'sam', session: true });
    return { device, judge: (isRight: boolean) => device.get(PasswordTries).judge(isRight) };
  };
  const tooMany = expect.stringContaining('Too many');

  const phone = await samsDevice();
  await phone.device.db.setConnected(false);
  expect([phone.judge(false), phone.judge(true)]).toEqual([false, tooMany]);
  vi.advanceTimersByTime(10 * 60_000);
  for (let wrong = 1; wrong <= 10; wrong++) {
    await phone.device.db.setConnected(wrong % 2 > 0);
    expect([phone.judge(true), phone.judge(false)]).toEqual([true, false]);
    await expect.poll(() => phone.device.gv.user?.wrongCodes?.count).toBe(wrong);
  }
  expect(phone.judge(true)).toEqual(tooMany);
  await phone.device.db.setConnected(true);
  await phone.device.db.delivered();

  const privateWindow = await samsDevice();
  expect(privateWindow.judge(true)).toEqual(tooMany);
  vi.advanceTimersByTime(60_000);
  expect([privateWindow.judge(true), privateWindow.judge(false), privateWindow.judge(true)]).toEqual([true, false, tooMany]);

  await privateWindow.device.db.delivered();
  const { at } = privateWindow.device.gv.user!.wrongCodes!;
  await project.db.update('user/sam', { wrongCodes: { count: 10, at: at - HOUR_MS } });
  await expect.poll(() => privateWindow.judge(true)).toBe(true);
});
