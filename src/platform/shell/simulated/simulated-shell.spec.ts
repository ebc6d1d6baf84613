/*
 * Checks the simulated phone by its visible effects: what the app hears, what rings and which
 * addresses are refused. The push test goes through the test project's cloud, so it polls for
 * messages sent from there; `receive` and `tap` act at once and are checked directly.
 */
import { expect, it } from 'vitest';
import { deviceOn, projectWith, simulatedShell } from '#testing';

it('gets the pushes of its topics: at once, from the tray, or when the network is back', async () => {
  const project = await projectWith();
  const { shell } = await deviceOn(project, { push: true, uid: 'ann' });
  const heard: string[] = [];
  shell.push.received$.subscribe(({ title }) => heard.push(`received ${title}`));
  shell.push.tapped$.subscribe(({ title }) => heard.push(`tapped ${title}`));
  const send = (title: string, topic = 'ann') =>
    project.cloud.push.send(project.id, topic, { title, body: '', sound: 'default', data: {} });
  await shell.push.register();
  await shell.push.subscribe('ann');

  // This phone has not joined that topic; had the message come through, it would stand in `heard`
  // before "first".
  send('for Bob', 'bob');
  send('first');
  await expect.poll(() => heard).toEqual(['received first']);

  shell.pause();
  send('second');
  await expect.poll(() => shell.push.tray.map(message => message.title)).toEqual(['second']);
  shell.tap();
  await shell.setConnected(false);
  shell.receive({ title: 'third' });
  expect(heard).toEqual(['received first', 'tapped second']);
  await shell.setConnected(true);
  expect(heard.at(-1)).toBe('received third');
});

it('does not let the end of one sound silence a later one', () => {
  const { sounds, ringing } = simulatedShell();
  const endFirst = sounds.play('rush.mp3', { loop: true });
  endFirst();
  sounds.play('rush.mp3', { loop: true });
  // The second call must do nothing: both sounds have the same file name, so it would take the
  // later one out of `ringing`.
  endFirst();
  expect(ringing).toEqual(['rush.mp3']);
});

it.each(['javascript:alert(1)', ' JaVa\tScript:alert(1)', 'data:text/html,x'])('does not open %j', async url => {
  await expect(simulatedShell().outside.openInSystem(url)).rejects.toThrow('is not opened');
});
