import { expect, it, vi } from 'vitest';
import { type CardEntry, CardGateway } from '#platform/payments';
import { deviceOn, projectWith } from '#testing';
import { type CardOpener, StripeComponent } from './stripe.component';

const source = { id: 'src_1', card: { brand: 'Visa', last4: '1111', exp_month: 3, exp_year: 2030 } };

it.each([
  { why: 'an incomplete card', answer: { error: { message: 'Incomplete' } }, paid: true, handed: 0, closed: 0, complaint: 'Incomplete' },
  { why: 'a failed payment', answer: { source }, paid: false, handed: 1, closed: 0, complaint: '' },
  { why: 'a payment', answer: { source }, paid: true, handed: 1, closed: 1, complaint: '' },
])('a double tap on "Save Card" with $why', async ({ answer, paid, handed, closed, complaint }) => {
  const field: CardEntry = { createSource: async () => answer, destroy: () => undefined };
  const device = await deviceOn(await projectWith());
  const payWithToken = vi.fn<CardOpener['payWithToken']>(async (_, loading) => {
    loading.dismiss();
    return paid;
  });
  const form = device.make(StripeComponent, { p: { payWithToken } }, [
    { provide: CardGateway, useValue: { mountCardField: async () => field } },
  ]);
  await form.ngAfterViewInit();
  await Promise.all([form.submit(), form.submit()]);

  expect([payWithToken.mock.calls.length, device.person.closings.length, form.complaint]).toEqual([handed, closed, complaint]);
  expect(device.person.sees('loading')).toBe(false);
});
