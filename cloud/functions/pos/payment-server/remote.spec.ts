/*
 * Checks, with fetch replaced by a stub, which address, headers and body the two ways to the
 * payment platform send, and how they read what comes back. Each test puts the real fetch back
 * when it ends.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import type { RefundRequest, TerminalRequest } from '#records/terminal';
import { paymentServerAt, terminalsAt } from './remote';

it('adds the key to each path in its own header, and takes an error status for a failure', async () => {
  // Used up in the order of the calls: the empty body makes json() fail and must come out as {},
  // the second carries a reference, the third is a failure.
  const answers = [new Response(''), Response.json({ pspReference: 'R1' }), Response.json({}, { status: 422 })];
  const fetch = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => answers.shift()!);
  onTestFinished(() => fetch.mockRestore());
  const server = paymentServerAt({ address: 'https://pay.example', key: 'secret' });
  const refund = { reference: 'a' } as RefundRequest;

  expect(await server.terminal({ SaleToPOIRequest: {} } as TerminalRequest)).toEqual({});
  expect(await server.refund('P1', refund)).toBe('R1');
  await expect(server.refund('P1', refund)).rejects.toThrow('422');
  // toMatchObject lets further headers pass, so Content-Type needs no mention here.
  expect(fetch.mock.calls.slice(0, 2)).toMatchObject([
    ['https://pay.example/live/payment/terminal/management', { headers: { 'x-api-key': 'secret' }, body: '{"SaleToPOIRequest":{}}' }],
    ['https://pay.example/live/payment/P1/refund', { headers: { Authorization: 'secret' } }],
  ]);
});

it('reaches a terminal at the payment platform, in words that the terminal takes', async () => {
  const fetch = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json({ SaleToPOIResponse: {} }));
  onTestFinished(() => fetch.mockRestore());
  const terminal = terminalsAt({ terminals: 'https://devices.example', key: 'secret', merchantAccount: 'TillsAU' });
  const request = (POIID: string | null) =>
    ({ SaleToPOIRequest: { MessageHeader: { POIID }, PaymentRequest: { SaleData: { SaleReferenceID: null } } } }) as TerminalRequest;
  await terminal(request('S1F2 7'));
  // SaleReferenceID was null and is gone from the body, while the space in the POIID is escaped in
  // the address alone.
  const body = '{"SaleToPOIRequest":{"MessageHeader":{"POIID":"S1F2 7"},"PaymentRequest":{"SaleData":{}}}}';
  expect(fetch.mock.calls).toMatchObject([['https://devices.example/v1/merchants/TillsAU/devices/S1F2%207/sync', { body }]]);
  await expect(terminal(request(null))).rejects.toThrow('no terminal');
});
