import { expect, it } from 'vitest';
import { deviceOn, line, order, projectWith, shop, user } from '#testing';
import { EmailService } from './email.service';

const bill = { item: [line()], subtotal: 22, total: 22 };

async function service() {
  const project = await projectWith({
    'list/cafe1': shop({ name: 'Cafe: North', email: 'a@example.com', members: ['sam'] }),
    'user/sam': user({ shopkey: 'cafe1' }),
  });
  const device = await deviceOn(project, { uid: 'sam' });
  return { project, person: device.person, emailfunc: device.get(EmailService), mails: () => project.cloud.outbox.mails.list(project.id) };
}

it('sends a tax invoice in the shop’s name, and none for a shop that is not there', async () => {
  const { emailfunc, person, mails } = await service();
  expect(await emailfunc.emailtaxinvoice('a@example.com', 'gone', order(), bill)).toBe(false);
  expect(await emailfunc.emailtaxinvoice('a@example.com', 'cafe1', order(), bill)).toBe(true);
  expect(mails()).toMatchObject([{ from: 'NoReply_Cafe North <noreply@servora.example>', subject: 'Tax Invoice from Cafe: North' }]);
  expect(person.toasts).toEqual(['The tax invoice was not sent. This is for members of the shop.', 'Email has sent!']);
});

it.each([
  [undefined, true, 'Email has sent!'],
  ['refuse', false, 'Warn] Email delivery failed.'],
  ['empty', false, 'Warn] Email delivery failed.'],
] as const)('tells how any other mail fared: %s', async (outcome, sent, toast) => {
  const { project, emailfunc, person } = await service();
  project.misbehave('function', 'emailsendcall', { outcome });
  expect(await emailfunc.emailsend('cafe1', 'a@example.com', 'Daily Report Cafe: North Wed', '<p>1</p>')).toBe(sent);
  expect(person.toasts).toEqual([toast]);
});
