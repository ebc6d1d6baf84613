import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { DAY_MS } from '#records';
import { Input } from '../../../input';
import type { DepositSource } from '../../outside';
import { cardFormAt } from './remote';

const { deposits, cards } = cardFormAt({ address: 'https://cards.example', key: 'secret' });
const payment = { attempt: 'one', cents: 2060, keepCard: true, source: { token: 'pm_1', brand: 'Visa', last4: '1111' } };
const keptCard = { type: 'scheme', token: 'cus_1/pm_1', lastFour: '1111', expiryMonth: '', expiryYear: '' };
const refund = { attempt: 'two', pspReference: 'pi_1', cents: 100, askedDate: new Date() };
const failure = (status: number, code = 'x') => Response.json({ error: { code } }, { status });

/** What the gateway was asked, with the names of the questions. */
let asked: string[];
/** For the next question about this path, in place of the usual answer. */
let answers: Record<string, (() => Response) | undefined>;

beforeEach(() => {
  [asked, answers] = [[], {}];
  const intent = { id: 'pi_1', status: 'succeeded', client_secret: 'secret', metadata: { attempt: 'one', reference: 'booking' } };
  const usual: Record<string, object> = {
    customers: { id: 'cus_1' },
    tokens: { id: 'tok_1' },
    payment_methods: { id: 'pm_9' },
    refunds: { id: 're_1' },
  };
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, { headers, body } = {}) => {
    const path = (address as string).replace('https://cards.example/v1/', '');
    asked.push([path, new Headers(headers).get('Idempotency-Key'), (body as URLSearchParams | undefined)?.toString()].join(' '));
    const answer = answers[path];
    answers[path] = undefined;
    return answer?.() ?? Response.json(usual[path] ?? intent);
  });
});
afterEach(() => vi.restoreAllMocks());

describe('a lost answer is asked for in the same words, under the same names', () => {
  const lost = () => {
    throw new TypeError('fetch failed');
  };
  it.each<[string, () => Promise<unknown>]>([
    ['of a deposit whose card is kept', () => deposits.charge(payment)],
    ['of Apple Pay', () => deposits.charge({ ...payment, source: { applePay: '{"data":"…"}' } })],
    ["of the public menu's card", () => cards.readSource('pm_1', 2060)],
    ["of the public menu's charge", () => cards.charge({ attempt: 'one', cents: 2060, card: keptCard })],
    ['of a refund', () => cards.refund(refund)],
  ])('%s', async (_, ask) => {
    await ask();
    const questions = asked.splice(0);
    for (const path of questions.map(question => question.split(' ')[0])) {
      answers[path] = lost;
      await expect(ask()).rejects.toMatchObject({ status: 'UNAVAILABLE' });
      asked.length = 0;
      await ask();
      expect(asked.splice(0)).toEqual(questions);
    }
    expect(questions.filter(question => question.split(' ')[1] === '')).toEqual([]);
  });
});

it.each([
  [402, 'refused', 'refused'],
  [400, 'refused', 'refused'],
  [401, 'FAILED_PRECONDITION', 'FAILED_PRECONDITION'],
  [409, 'UNAVAILABLE', 'UNAVAILABLE'],
  [429, 'UNAVAILABLE', 'UNAVAILABLE'],
  [500, 'UNAVAILABLE', 'UNAVAILABLE'],
])('a status of %i is %s', async (status, ...expected) => {
  const outcomes = [];
  for (const charge of [() => deposits.charge(payment), () => cards.charge({ attempt: 'one', cents: 2060, card: keptCard })]) {
    answers['payment_intents'] = () => failure(status);
    outcomes.push(await charge().catch(error => error));
  }
  expect(outcomes.map(({ status }) => status)).toEqual(expected);
});

it('tells a payment that the bank has not decided by what has become of it', async () => {
  const processing = () => Response.json({ id: 'pi_1', status: 'processing' });
  answers = { payment_intents: processing, 'payment_intents/pi_1': processing };
  await expect(deposits.charge(payment)).rejects.toMatchObject({ status: 'UNAVAILABLE' });
  answers = { payment_intents: processing };
  expect(await deposits.charge(payment)).toMatchObject({
    status: 'authorised',
    pspReference: 'pi_1',
    keptCard: { cid: 'cus_1', pmid: 'pm_1' },
  });
});

it('asks for nothing that no card can pay, and says so', async () => {
  const cents = 49;
  for (const ask of [
    () => deposits.charge({ ...payment, cents }),
    () => deposits.prepare({ attempt: 'one', reference: 'k', cents, description: 'Deposit' }),
    () => cards.readSource('pm_1', cents),
  ])
    await expect(ask()).rejects.toThrow('less than $0.50');
  // An order can have become cheaper since.
  expect([await cards.charge({ attempt: 'one', cents, card: keptCard }), asked]).toMatchObject([{ status: 'refused' }, []]);
});

it.each([
  ['its payment', { id: 'pi_1' }, undefined, { attempt: 'one', reference: 'booking', pspReference: 'pi_1' }],
  [
    'its payment, and asks nobody about one that was never prepared',
    { id: 'pi_1', metadata: { attempt: 'x', reference: 'k' } },
    undefined,
    undefined,
    0,
  ],
  ['a payment that is not there', { id: 'pi_1' }, () => failure(404, 'resource_missing'), undefined],
  ["another cloud's payment", { id: 'pi_1' }, () => Response.json({ status: 'succeeded', metadata: {} }), undefined],
  [
    'a payment that is not made',
    { id: 'pi_1' },
    () => Response.json({ status: 'canceled', metadata: { attempt: 'one', reference: 'k' } }),
    undefined,
  ],
  ['a balance, which has no id', { object: 'balance' }, undefined, undefined, 0],
  ['a path', { id: 'pi_1/../refunds' }, undefined, undefined, 0],
])('takes of an event only %s', async (_, object, answer, expected, questions = 1) => {
  answers['payment_intents/pi_1'] = answer;
  const metadata = { attempt: 'known', reference: 'k' };
  const event = { type: 'payment_intent.succeeded', data: { object: { status: 'succeeded', metadata, ...object } } };
  expect(await deposits.readPayment(new Input(event), async ({ attempt }) => attempt === 'known')).toEqual(expected);
  expect(asked.length).toBe(questions);
});

it('does not call money given back that the gateway keeps', async () => {
  answers['refunds'] = () => failure(400);
  await expect(cards.release('pi_1')).rejects.toMatchObject({ status: 'FAILED_PRECONDITION' });
  answers['refunds'] = () => failure(400, 'charge_already_refunded');
  await cards.release('pi_1');
  answers['refunds'] = () => failure(400);
  expect(await cards.refund(refund)).toBeUndefined();
});

it('refunds nothing twice that got no answer a day ago', async () => {
  await expect(cards.refund({ ...refund, askedDate: new Date(Date.now() - DAY_MS) })).rejects.toThrow('may have gone through');
  expect(asked).toEqual([]);
});

it('lets no source lead to other requests', async () =>
  expect([await cards.readSource('../refunds?x=', 100), asked]).toEqual([undefined, []]));

it('tells nobody its key', async () => {
  answers['payment_intents'] = () => Response.json({ error: { message: 'Invalid API Key provided: secret' } }, { status: 401 });
  const source: DepositSource = { cid: 'cus_1', pmid: 'pm_1' };
  await expect(deposits.charge({ ...payment, source })).rejects.toThrow('No card can be charged at the moment.');
  expect(JSON.stringify(vi.mocked(console.error).mock.calls)).not.toContain('secret');
});
