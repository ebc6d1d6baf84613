/*
 * Runs `hostedPush` against a fake messaging object, with `fetch` stubbed in place of the push
 * service, while sign-ins are kept in the documents of a test project. `pushService` builds these
 * once for each test, and `pushFor` makes a pusher for a given caller on top of them. Several
 * callers thus share one record of devices and one list of sent messages, on which the tests then
 * check.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { projectWith } from '../services.fixture';
import { hostedPush } from './push';

const message = { title: 'New order', body: 'Table 7', sound: 'rush', data: { type: 'neworder' } };

async function pushService() {
  const { cloud, project } = await projectWith();
  const messaging = { send: vi.fn(), unsubscribeFromTopic: vi.fn() };
  // Each token gets the same two topics, so whether a device counts as somebody's depends on the
  // uid asked for: "sam" is among them, "mallory" is not. A response's body can be read once, so
  // each call makes a new one.
  const asked = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json({ rel: { topics: { cafe: {}, sam: {} } } }));
  onTestFinished(() => asked.mockRestore());
  const { documents } = cloud.runner.resources(project);
  return { messaging, pushFor: (uid?: string) => hostedPush({ messaging, documents, uid, accessToken: async () => 'token' }) };
}

it('rings on the channel of its sound, leaves out who has refused, and takes no topic that would widen the condition', async () => {
  const { messaging, pushFor } = await pushService();
  await pushFor().send('cafe', message, { unless: 'rej_co' });
  await expect(pushFor().send("cafe' in topics || 'all", message)).rejects.toThrow('not the name of a topic');
  expect(messaging.send.mock.calls).toMatchObject([
    [{ condition: "'cafe' in topics && !('rej_co' in topics)", android: { notification: { channelId: 'basicch' } } }],
  ]);
});

it('takes off a topic the devices on which somebody was the last to sign in, and rings no device of another', async () => {
  const { messaging, pushFor } = await pushService();
  await Promise.all(['phone', 'till'].map(token => pushFor('sam').topicsOf(token)));
  // Olive signs in on the till after Sam and takes over its entry, which leaves Sam the phone.
  await pushFor('olive').topicsOf('till');
  await pushFor().expel('sam', 'cafe');
  expect(messaging.unsubscribeFromTopic.mock.calls).toEqual([[['phone'], 'cafe']]);
  expect(await pushFor().sendToOwnDevice('mallory', 'phone', message)).toBe(false);
  expect(await pushFor().sendToOwnDevice('sam', 'phone', message)).toBe(true);
  expect(messaging.send).toHaveBeenCalledOnce();
});
