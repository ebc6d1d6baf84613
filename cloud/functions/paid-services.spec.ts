import { randomUUID } from 'node:crypto';
import { describe, expect, it } from 'vitest';
import { Input } from '../input';
import { withMore } from '../limits';
import { projectWith, twoShops } from '../services.fixture';
import { testCloud } from '../testing';
import type { Context, Limits } from './function';
import type { Card } from './outside';
import { withCountedServices } from './paid-services';

const cardThat = (token: string): Card => ({ type: 'scheme', token, lastFour: '', expiryMonth: '', expiryYear: '' });
const pay = (token: string, cents: number) => (context: Context) =>
  context.cards.charge({ attempt: randomUUID(), cents, card: cardThat(token) });
const deposit = (card: string, cents: number) => (context: Context) =>
  context.deposits.charge({ attempt: randomUUID(), cents, source: { token: `src_${card}_x` }, keepCard: false });

async function payWithCheck({ cards }: Context) {
  const attempt = randomUUID();
  await cards.charge({ attempt, cents: 450, card: cardThat('challenged') });
  return cards.endChallenge(attempt, new Input({ threeDSResult: 'approved' }));
}

describe('what the functions ask for one address in a day', () => {
  async function caller() {
    const { runner } = await testCloud();
    const resources = runner.resources(`test-${randomUUID()}`);
    const uses = new Map<string, number[]>();
    const limits: Limits = {
      spend: async (what, allowance) => void uses.set(what, withMore(uses.get(what) ?? [], allowance, 0)),
      giveBack: async what => void uses.set(what, (uses.get(what) ?? []).slice(0, -1)),
    };
    const at = (address: string) =>
      withCountedServices({ ...resources, limits, caller: { kind: 'guest' }, sender: address, address, functionsBase: '' });
    return { context: at('cafe'), elsewhere: at('home') };
  }

  it.each<[string, number, (context: Context) => Promise<unknown>]>([
    ['refused cards', 500, pay('refused', 450)],
    ['checks that are left alone', 500, pay('challenged', 450)],
    ['charges of a cent', 200, pay('authorised', 1)],
    ['cards that are announced', 500, ({ cards }) => cards.readSource('src_authorised_x')],
    ['payments that are given back', 500, async context => (await pay('authorised', 450)(context), context.cards.release('P1'))],
    ['refunds', 500, ({ cards }) => cards.refund({ attempt: 'a', pspReference: 'P1', cents: 1 })],
    ['refused deposits', 500, deposit('refused', 2000)],
    ['deposits of a cent', 200, deposit('authorised', 1)],
    ['wallets that never pay', 500, ({ deposits }) => deposits.prepare({ attempt: 'a', reference: 'b', cents: 2000, description: '' })],
    ['maps', 3000, ({ maps }) => maps.timeZoneAt({ latitude: -27, longitude: 153 }, new Date())],
    ['mails', 2000, ({ mail }) => mail.send({ from: '', dest: '', subject: '', content: '' })],
  ])('%s: %i, and a twenty-fourth of that each hour', async (_, most, ask) => {
    const { context, elsewhere } = await caller();
    for (let at = 0; at < most + Math.ceil(most / 24); at++) await ask(context);
    await expect(ask(context)).rejects.toMatchObject({ status: 'RESOURCE_EXHAUSTED' });
    await ask(elsewhere);
  });

  it('leaves orders to be paid, whatever is asked for deposits and announced cards', async () => {
    const { context } = await caller();
    for (let at = 0; at < 521; at++) await Promise.all([deposit('refused', 2000)(context), context.cards.readSource('src_authorised_x')]);
    expect(await pay('authorised', 450)(context)).toMatchObject({ status: 'authorised' });
  });

  it.each([
    ['payments', pay('authorised', 100)],
    ['payments with a check', payWithCheck],
    ['deposits', deposit('authorised', 2000)],
  ])('%s: any number', async (_, ask) => {
    const { context } = await caller();
    for (let at = 0; at < 510; at++) expect(await ask(context)).toMatchObject({ status: 'authorised' });
  });
});

it('counts for whatever function is called, and whoever is signed in', async () => {
  const { post } = await projectWith(twoShops);
  const sample = { input: { text: 'Order 12' }, voice: {}, audioConfig: {} };
  const ask = (_: unknown, at: number) => post(at % 2 ? 'sam' : 'ada', 'speech/v1beta1/text:synthesize', sample);
  const answers = await Promise.all(Array.from({ length: 220 }, ask));
  expect(answers.filter(({ status }) => status !== 429)).toHaveLength(209);
});
