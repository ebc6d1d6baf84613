import { describe, expect, it, onTestFinished, vi } from 'vitest';
import type { Shop, UserProfile } from '#records';
import { type DeviceOptions, deviceOn, projectWith, shop, user } from '#testing';
import { DeviceLock } from '../device-lock';
import { AuthDataService } from '../session/auth-data.service';

const BOARD = '/orderrecords';
const TABLET = '/orderrecords/clienttablet';
const newOrder = { title: 'New order', body: 'Table 3', data: { type: 'neworder' } };

async function phoneOf(profile: UserProfile = {}, options: DeviceOptions = {}, cafe: Shop = {}) {
  const project = await projectWith({
    'list/cafe1': shop({ members: ['sam'], ...cafe }),
    'list/cafe2': shop({ members: ['sam'] }),
    'user/sam': user({ shopkey: 'cafe1', ...profile }),
  });
  const device = await deviceOn(project, { uid: 'sam', push: true, ...options });
  const topics = () => [...device.shell.push.topics].sort();
  return Object.assign(device, { cloudProject: project, topics, authdata: device.get(AuthDataService) });
}

/** A registered phone whose timers then stand still. */
async function registeredPhone(...given: Parameters<typeof phoneOf>) {
  const phone = await phoneOf(...given);
  await phone.startSession();
  await expect.poll(() => phone.gv.pushtoken).toBeDefined();
  phone.person.seen.length = 0;
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  return phone;
}

describe('the topics of a phone', () => {
  it('are those of its person, and none of an earlier shop', async () => {
    const phone = await phoneOf({ admin: true }, { stored: { notireject: ['rej_so'] } });
    await phone.shell.push.subscribe('cafe2');
    await phone.shell.push.subscribe('all');
    await phone.startSession();
    await expect.poll(phone.topics).toEqual(['adminnoti', 'all', 'cafe1', 'rej_so', 'sam']);
    expect(phone.person.toasts).toEqual(['Order notification activated.']);
    expect([...phone.shell.push.channels.keys()]).toEqual(['default', 'nosound', 'basicch', 'subch', 'client_call']);
  });

  it('follow a change of shop; one left by hand comes back only at the next sign-in', async () => {
    const phone = await phoneOf();
    await phone.startSession();
    await expect.poll(phone.topics).toEqual(['cafe1', 'sam']);
    await phone.authdata.clearfcm('sam');
    await phone.cloudProject.db.update('user/sam', { shopkey: 'cafe2' });
    await expect.poll(phone.topics).toEqual(['cafe2']);

    await phone.authdata.signout();
    await expect.poll(phone.topics).toEqual([]);
    await phone.signIn('sam');
    await expect.poll(phone.topics).toEqual(['cafe2', 'sam']);
  });

  it('are none on a locked customer tablet, until it starts push itself', async () => {
    const phone = await phoneOf({}, { stored: { lock_clientTablet: true } });
    const register = vi.spyOn(phone.shell.push, 'register');
    await phone.startSession();
    await phone.authdata.initnotification();
    await phone.authdata.initnotification();
    await expect.poll(phone.topics).toEqual(['cafe1', 'sam']);
    expect(register).toHaveBeenCalledTimes(2);

    phone.shell.receive({ title: 'For staff', body: 'only' });
    await phone.get(DeviceLock).unlock();
    phone.shell.receive({ title: '<b>Hi</b>', body: 'a & b' });
    expect(phone.person.toasts.filter(toast => toast.startsWith('['))).toEqual(['[<b>Hi</b>]\na & b']);
  });
});

describe('an urgent push', () => {
  it('rings under one alert until "OK", and the next one rings again', async () => {
    const { shell, person } = await registeredPhone({ stopnotisound_sec: 0 });
    shell.receive(newOrder);
    shell.receive({ ...newOrder, body: 'Table 4' });
    await vi.advanceTimersByTimeAsync(20_000);
    expect([person.alerts, shell.ringing]).toEqual([['New order\nTable 3\nPlease check it on order manage.'], ['rush.mp3']]);

    await person.tap('OK');
    expect(shell.ringing).toEqual([]);
    shell.receive(newOrder);
    expect(person.alerts).toHaveLength(2);
  });

  it('takes the place of an order alert that nobody has answered', async () => {
    const { shell, person } = await registeredPhone();
    shell.receive(newOrder);
    await vi.advanceTimersByTimeAsync(10_000);
    shell.receive({ ...newOrder, body: 'Table 4' });
    await vi.advanceTimersByTimeAsync(500);
    expect(shell.ringing).toEqual(['rush.mp3']);
    await person.tap('OK');
    expect(person.sees('alert')).toBe(false);
  });

  it('falls silent after its time, and nothing of an earlier alert silences a later one', async () => {
    const { shell, person } = await registeredPhone({}, { shell: { platform: 'ios' } });
    shell.receive({ title: 'Notice', data: { type: 'important' } });
    await vi.advanceTimersByTimeAsync(10_000);
    expect([person.sees('alert'), shell.ringing]).toEqual([true, []]);

    shell.receive(newOrder);
    await vi.advanceTimersByTimeAsync(6000);
    await person.tap('OK');
    shell.receive(newOrder);
    await person.tap('Ok');
    await vi.advanceTimersByTimeAsync(6000);
    expect(shell.ringing).toEqual(['rush.wav']);
  });
});

it.each([
  { type: 'neworder', screen: TABLET, admin: true, does: [] },
  { type: 'neworder', screen: '/loyalty-screen', does: [] },
  { type: 'neworder', screen: BOARD, does: ['alert', 'rush.mp3'] },
  { type: 'neworder', screen: BOARD, orderkey: 'keyed-in', does: [] },
  { type: 'neworder', screen: BOARD, options: { big_customerorder_noti: true }, does: [] },
  { type: 'neworder', screen: BOARD, otherDay: true, options: { big_customerorder_noti: true }, does: ['alert', 'rush.mp3'] },
  {
    type: 'neworder',
    screen: BOARD,
    options: { big_customerorder_noti: true, big_noti_disabled_sound: false },
    does: ['alert', 'rush.mp3'],
  },
  { type: 'neworder', screen: '/home', options: { big_customerorder_noti: true }, does: ['alert', 'rush.mp3'] },
  { type: 'customercall', screen: TABLET, does: [] },
  { type: 'customercall', screen: TABLET, admin: true, does: ['client_call.mp3'] },
  { type: 'newuser', does: ['[T]\nB'] },
  { type: 'newuser', admin: true, does: ['New user joined!'] },
])(
  'a "$type" push on $screen (administrator: $admin, $options) gives $does',
  async ({ type, screen, otherDay, orderkey, admin, options, does }) => {
    const { shell, person, gv } = await registeredPhone({ admin }, {}, { POS_options: options });
    gv.currentScreenUrl = screen;
    gv.boardShowsToday = !otherDay;
    gv.keyedIn.add('keyed-in-here');
    shell.receive({ title: 'T', body: 'B', data: { type, ...(orderkey && { orderkey }) } });
    await vi.advanceTimersByTimeAsync(500);
    expect([...person.alerts.map(() => 'alert'), ...person.toasts, ...shell.journal.of('sound')]).toEqual(does);
  },
);

it.each([
  { admin: false, visited: [BOARD] },
  { admin: true, visited: [BOARD, '/business'] },
])('tapped notifications lead to $visited (administrator: $admin)', async ({ admin, visited }) => {
  const { shell, navigation } = await registeredPhone({ admin });
  for (const type of ['neworder', 'shopreview', 'newshop', 'other']) shell.tap({ data: { type } });
  expect(navigation.visited).toEqual(visited);
});

it('sends a push whole, never to oneself, and says when it fails', async () => {
  const { authdata, person, cloudProject: project } = await phoneOf({}, { session: true, push: false });
  await authdata.sendNoti('rush', 'Mine', 'x', 'sam');
  await authdata.sendNoti('rush', 'Print Err - Fish & chips #1', 'a=b', 'cafe1');
  await authdata.sendNoti('rush', 'Spam', 'x', 'stranger');
  expect(project.cloud.outbox.pushes.list(project.id)).toMatchObject([
    { topic: 'cafe1', title: 'Print Err - Fish & chips #1', body: 'a=b' },
  ]);
  expect(person.toasts).toEqual(['Notification has sent.', 'Please call to the restaurant.']);
});
