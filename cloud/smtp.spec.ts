import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { SMTPServer } from 'smtp-server';
import { expect, it, onTestFinished, vi } from 'vitest';
import { projectWith, twoShops } from './services.fixture';
import { settings } from './settings';
import { mailerAt } from './smtp';

const invoice = { shopkey: 'cafe', dest: 'cleo@example.com', order: { orderinfo: {}, detail: {} }, bill: { item: [], total: 4.5 } };

const mail = { from: 'Cafe <noreply@servora.example>', dest: 'cleo@example.com', subject: 'Invoice', content: '<b>$4.50</b>' };

/** Speaks no TLS, and knows no "nobody". */
async function mailServer() {
  const [received, passwords] = [[] as { to: string[]; source: string }[], [] as unknown[]];
  const listener = new SMTPServer({
    authOptional: true,
    allowInsecureAuth: true,
    disableReverseLookup: true,
    disabledCommands: ['STARTTLS'],
    onAuth: ({ password }, _, done) => done(null, { user: passwords.push(password) }),
    onRcptTo: ({ address }, _, done) => done(address.startsWith('nobody') ? new Error('No such mailbox') : null),
    onData: (stream, { envelope }, done) =>
      void text(stream).then(source => {
        received.push({ to: envelope.rcptTo.map(({ address }) => address), source });
        done();
      }),
  });
  await once(listener.listen(0, '127.0.0.1'), 'listening');
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => {
    logged.mockRestore();
    listener.close();
  });
  return { received, passwords, address: `smtp://127.0.0.1:${(listener.server.address() as AddressInfo).port}` };
}

it("hands the local cloud's mails to the mail server once its address is set, and tells of one that it refuses", async () => {
  const { received, address } = await mailServer();
  settings.smtp.address = address;
  onTestFinished(() => void (settings.smtp.address = ''));
  const { post } = await projectWith(twoShops);

  expect((await post('sam', 'emailsendcall', { data: invoice })).text).toBe('{"result":"Sended"}');
  expect((await post('sam', 'emailsendcall', { data: { ...invoice, dest: 'nobody@example.com' } })).text).not.toContain('Sended');
  expect(received).toEqual([{ to: [mail.dest], source: expect.stringMatching(/Subject: Tax Invoice from Cafe[^]*\$ 4\.50/) }]);
});

it("sends the app's mails from the operator's domain, whatever the shop is called", async () => {
  const { received, address } = await mailServer();
  const { smtp, mailDomain } = settings;
  Object.assign(settings, { smtp: { ...smtp, address }, mailDomain: 'tills.example' });
  onTestFinished(() => void Object.assign(settings, { smtp, mailDomain }));
  const { post } = await projectWith({ ...twoShops, 'list/cafe': { ...twoShops['list/cafe'], name: 'boss@bank.example, Cafe' } });

  await post('sam', 'emailsendcall', { data: invoice });
  expect(received[0].source).toContain('From: "NoReply_boss@bank.example, Cafe" <noreply@tills.example>');
});

it('sends the pictures that a mail shows', async () => {
  const { received, address } = await mailServer();
  await mailerAt({ address, user: '', key: '' }).send({ ...mail, content: '<img src="cid:code">', pictures: { code: 'iVBORw0KGgo=' } });
  expect(received[0].source).toMatch(/Content-ID: <code>[^]*iVBORw0KGgo=/);
});

it('gives no password to a server that does not encrypt', async () => {
  const { received, passwords, address } = await mailServer();
  await expect(mailerAt({ address, user: 'cafe', key: 'secret' }).send(mail)).rejects.toThrow('not accepted');
  expect([received, passwords]).toEqual([[], []]);
});
