import { createHmac } from 'node:crypto';
import { afterEach, expect, it, vi } from 'vitest';
import { Input } from '../../../input';
import type { Card, CardPayment } from '../../outside';
import { cardPlatformAt } from './remote';

const EVENTS_KEY = '44782DEF547AAA06C910C43932B1EB0C71FC68D9D0C057550C48EC2ACF6BA056';
const settings = { address: 'https://pay.example/v71', key: 'secret', merchantAccount: 'TillsAU', eventsKey: EVENTS_KEY };
const platform = cardPlatformAt(settings);

const answering = (body: object, status = 200, headers = {}) =>
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json(body, { status, headers }));
const sent = (at = 0) => {
  const [address, request] = vi.mocked(fetch).mock.calls[at];
  const words = request?.body as string;
  return { address, headers: request?.headers as Record<string, string>, words, body: JSON.parse(words) };
};

afterEach(() => vi.restoreAllMocks());

const entered: Card = { type: 'scheme', token: '', lastFour: '', expiryMonth: '', expiryYear: '' };
const payment: CardPayment = {
  attempt: 'one',
  cents: 450,
  card: entered,
  entry: { paymentMethod: { type: 'scheme', encryptedCardNumber: 'e1', encryptedSecurityCode: 'e2' }, origin: 'https://order.example' },
  payee: { store: 'Cafe', account: 'BA1', feeCents: 20 },
};

it('asks again in the same words, also when what was stored comes back in another order, and divides all of the money', async () => {
  answering({ resultCode: 'Authorised', pspReference: 'P1' });
  const { paymentMethod, origin } = payment.entry!;
  await platform.charge(payment);
  await platform.charge({ ...payment, entry: { origin, paymentMethod: Object.fromEntries(Object.entries(paymentMethod).reverse()) } });
  expect(sent(1)).toEqual(sent(0));
  const { headers, body } = sent();
  expect(headers).toMatchObject({ 'X-API-Key': 'secret', 'Idempotency-Key': expect.stringMatching(/^.{1,64}$/) });
  expect(body).toMatchObject({ reference: 'one', amount: { value: 450, currency: 'AUD' }, storePaymentMethod: true, store: 'Cafe' });
  expect(body.splits.map(({ amount }: { amount: { value: number } }) => amount.value)).toEqual([430, 20]);
});

it('pays with a card that the platform has kept, and asks nothing about one that it has not', async () => {
  const tokens = { 'tokenization.shopperReference': 'S1', 'tokenization.storedPaymentMethodId': 'T1' };
  answering({ resultCode: 'Authorised', pspReference: 'P1', additionalData: { ...tokens, cardSummary: '1111', expiryDate: '3/2030' } });
  const answer = await platform.charge(payment);
  const card = { token: 'S1/T1', lastFour: '1111', expiryMonth: '03', expiryYear: '2030' };
  expect(answer).toEqual({ status: 'authorised', pspReference: 'P1', card });

  await platform.charge({ attempt: 'tip', cents: 100, card: { ...entered, ...card }, follows: 'P1' });
  expect(sent(1).body).toMatchObject({
    shopperReference: 'S1',
    paymentMethod: { storedPaymentMethodId: 'T1' },
    shopperInteraction: 'ContAuth',
  });
  expect(await platform.charge({ attempt: 'other', cents: 100, card: entered, follows: 'P1' })).toMatchObject({ status: 'refused' });
  expect(fetch).toHaveBeenCalledTimes(2);
});

it.each([
  { answer: { resultCode: 'Refused', refusalReason: 'Expired Card' }, status: 'refused', resultCode: 'Refused' },
  { answer: { resultCode: 'Received' }, status: 'pending', resultCode: 'Received' },
  { answer: { resultCode: 'IdentifyShopper', action: { type: 'threeDS2' } }, status: 'challenged', resultCode: 'IdentifyShopper' },
  { answer: { resultCode: 'RedirectShopper', action: { type: 'redirect' } }, status: 'refused', resultCode: 'Refused' },
  { answer: { message: 'Invalid card' }, httpStatus: 422, status: 'refused', resultCode: 'Error' },
])('takes $answer for $status', async ({ answer, httpStatus, status, resultCode }) => {
  vi.spyOn(console, 'error').mockReturnValue();
  answering(answer, httpStatus);
  expect(await platform.charge(payment)).toMatchObject({ status, result: { resultCode } });
});

it.each([
  { status: 500, headers: {} },
  { status: 429, headers: {} },
  { status: 422, headers: { 'transient-error': 'true' } },
])('takes $status $headers for no answer, as the money may have moved', async ({ status, headers }) => {
  answering({}, status, headers);
  await expect(platform.charge(payment)).rejects.toThrow(`status ${status}`);
});

it("does not take a cheap payment's check for that of a dear one", async () => {
  answering({ resultCode: 'Authorised', pspReference: 'P2', merchantReference: 'cheap' });
  const details = new Input({ threeDSResult: 'of the cheap one' });
  await expect(platform.endChallenge('dear', details)).rejects.toThrow('another payment');
  // Also when the first answer is lost.
  vi.mocked(fetch).mockRejectedValueOnce(new Error('No answer'));
  expect(await platform.endChallenge('cheap', details)).toMatchObject({ status: 'authorised', pspReference: 'P2' });
});

it('says so when the platform gives no money back', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  answering({ message: 'Not allowed' }, 403);
  await expect(platform.release('P1')).rejects.toThrow('does not give the money back');
  expect(await platform.refund({ attempt: 'r', pspReference: 'P1', cents: 5, askedDate: new Date() })).toBeUndefined();
});

const signed = {
  pspReference: '7914073381342284',
  merchantAccountCode: 'TestMerchant',
  merchantReference: 'TestPayment-1407325143704',
  amount: { value: 1130, currency: 'EUR' },
  eventCode: 'AUTHORISATION',
  success: 'true',
  additionalData: { hmacSignature: 'coqCmt/IZ4E3CzPvMY8zTjQVL5hYJUiBRg8UU+iCWo0=' },
};
const told = (...items: object[]) => new Input({ notificationItems: items.map(item => ({ NotificationRequestItem: item })) });

it('believes only what is signed with its key', async () => {
  const genuine = { attempt: signed.merchantReference, answer: { status: 'authorised', pspReference: signed.pspReference } };
  expect(await platform.readEvents(told(signed))).toMatchObject([genuine]);
  for (const forged of [{ ...signed, success: 'false' }, { ...signed, additionalData: {} }, {}])
    expect(await platform.readEvents(told(signed, forged))).toBeUndefined();
  expect(await platform.readEvents(new Input({}))).toBeUndefined();
  // Under no key, anybody could sign.
  expect(await cardPlatformAt({ ...settings, eventsKey: '' }).readEvents(told(signed))).toBeUndefined();
});

const ofTill = { 'metadata.shopkey': 'cafe1' };
const failed = { payment: 'P1', refund: 'P2' };
it.each([
  { event: { eventCode: 'REFUND', success: 'false' }, learnt: [{ ...failed, cents: 450 }] },
  { event: { eventCode: 'CANCEL_OR_REFUND', success: 'false' }, learnt: [failed] },
  { event: { eventCode: 'REFUND_FAILED', success: 'true' }, learnt: [{ ...failed, cents: 450 }] },
  { event: { eventCode: 'REFUND', success: 'true' }, learnt: [] },
  { event: { eventCode: 'REPORT_AVAILABLE', success: 'true' }, learnt: [] },
  { event: { eventCode: 'AUTHORISATION', success: 'true', merchantReference: 'till/7' }, learnt: [] },
  { event: { eventCode: 'AUTHORISATION', success: 'true', merchantReference: 'one' }, learnt: [expect.objectContaining({ cents: 450 })] },
  { event: { eventCode: 'AUTHORISATION', success: 'true', merchantReference: 'one' }, additionalData: ofTill, learnt: [] },
])('learns from $event, with $additionalData, $learnt', async ({ event, additionalData, learnt }) => {
  const { merchantReference = '', eventCode, success } = event;
  const text = `P2:P1:TillsAU:${merchantReference}:450:AUD:${eventCode}:${success}`;
  const hmacSignature = createHmac('sha256', Buffer.from(EVENTS_KEY, 'hex')).update(text).digest('base64');
  const names = { pspReference: 'P2', originalReference: 'P1', merchantAccountCode: 'TillsAU', amount: { value: 450, currency: 'AUD' } };
  const events = await platform.readEvents(told({ ...names, ...event, additionalData: { hmacSignature, ...additionalData } }));
  expect(events).toEqual(learnt);
});
