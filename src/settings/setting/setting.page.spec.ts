/*
 * Runs the notification page on pretended devices: first the volume, with and without a refusal,
 * then the sound check, judged by the push that leaves the pretended cloud.
 */
import { expect, it } from 'vitest';
import { AudioManagement, type PretendedAudio } from '#platform/volume';
import { deviceOn, projectWith, user } from '#testing';
import { NotificationSettingPage } from './setting.page';

it('turns the volume up, or says that it could not', async () => {
  const device = await deviceOn(await projectWith());
  const audio = device.get(AudioManagement) as PretendedAudio;
  const page = device.make(NotificationSettingPage);
  // Makes the pretended audio refuse, so `err` is set and no toast appears. The second try also
  // shows that `err` is cleared again.
  audio.doNotDisturb = true;
  await page.makeLouder();
  expect([page.err, device.person.toasts]).toEqual([true, []]);
  audio.doNotDisturb = false;
  await page.makeLouder();
  expect([page.err, audio.mode, audio.volumes]).toMatchObject([false, 'normal', { ring: 7, notification: 7, music: 15 }]);
});

it('rings this device and no other', async () => {
  const project = await projectWith({ 'user/sam': user() });
  const phone = async (uid: string, deviceId: string) => {
    const device = await deviceOn(project, { uid, session: true, push: true, shell: { deviceId } });
    // Waits until the phone listens to its user's topic, so both phones could be reached before
    // the check is sent.
    await expect.poll(() => device.shell.push.topics.has(uid)).toBe(true);
    return device;
  };
  // Both phones belong to one user. A push to that user's topic would count two devices, so
  // `devices: 1` proves the narrower target.
  const [own] = await Promise.all([phone('sam', 'one'), phone('sam', 'two')]);
  await own.make(NotificationSettingPage).sendCheckNoti('main');
  expect(project.cloud.outbox.pushes.list(project.id)).toMatchObject([{ topic: 'push-one', sound: 'rush', devices: 1 }]);
});
