import { expect, it, onTestFinished, vi } from 'vitest';
import type { RefundRequest, TerminalRequest } from '#records/terminal';
import { paymentServerAt } from './remote';

it('adds the key to each path in its own header, and takes an error status for a failure', async () => {
  const answers = [new Response(''), Response.json({ pspReference: 'R1' }), Response.json({}, { status: 422 })];
  const fetch = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => answers.shift()!);
  onTestFinished(() => fetch.mockRestore());
  const server = paymentServerAt({ address: 'https://pay.example', key: 'secret' });
  const refund = { reference: 'a' } as RefundRequest;

  expect(await server.terminal({ SaleToPOIRequest: {} } as TerminalRequest)).toEqual({});
  expect(await server.refund('P1', refund)).toBe('R1');
  await expect(server.refund('P1', refund)).rejects.toThrow('422');
  expect(fetch.mock.calls.slice(0, 2)).toMatchObject([
    ['https://pay.example/live/payment/terminal/management', { headers: { 'x-api-key': 'secret' }, body: '{"SaleToPOIRequest":{}}' }],
    ['https://pay.example/live/payment/P1/refund', { headers: { Authorization: 'secret' } }],
  ]);
});
