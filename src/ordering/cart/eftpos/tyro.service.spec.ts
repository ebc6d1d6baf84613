import { describe, expect, it, vi } from 'vitest';
import { deviceKeys } from '#app';
import { DeviceStorage } from '#platform';
import { Eftpos, type TransactionCallbacks } from '#platform/payments';
import { LocalTerminal } from '#platform/payments/testing';
import { deviceOn, projectWith } from '#testing';
import { TyroService } from './tyro.service';

async function till() {
  const terminal = new LocalTerminal();
  const createClient = vi.fn<Eftpos['createClient']>(async () => terminal);
  const stored = { tyroID: { mid: '1', tid: '2', integrationKey: 'old' } };
  const device = await deviceOn(await projectWith(), { stored, providers: [{ provide: Eftpos, useValue: { createClient } }] });
  const press = async (key: string) => {
    await expect.poll(() => terminal.screen).toBeDefined();
    terminal.press(key);
  };
  const pairing = () => device.get(DeviceStorage).get(deviceKeys.tyroID);
  return { tyro: device.get(TyroService), person: device.person, createClient, press, pairing };
}

const purchase = { amount: '2000', cashout: '0', enableSurcharge: true, mid: '1', tid: '2', integrationKey: 'k', integratedReceipt: true };
const callbacks = () => ({
  receiptCallback: vi.fn<TransactionCallbacks['receiptCallback']>(),
  questionCallback: vi.fn<TransactionCallbacks['questionCallback']>(),
  statusMessageCallback: vi.fn<TransactionCallbacks['statusMessageCallback']>(),
  transactionCompleteCallback: vi.fn<TransactionCallbacks['transactionCompleteCallback']>(),
});

describe('pairing', () => {
  it.each([
    ['Pair', 'Success\nParing has done.', expect.stringMatching(/^.{36}$/)],
    ['Refuse', 'Failed\nThe terminal refused the pairing.', 'old'],
  ])('ends when the terminal says %s', async (key, alert, integrationKey) => {
    const { tyro, person, press, pairing } = await till();
    tyro.pair();
    await press(key);
    expect([person.alerts, person.sees('loading'), await pairing()]).toEqual([[alert], false, { mid: '1', tid: '2', integrationKey }]);
  });

  it('says why it fails without the vendor’s script, and tries to load it again', async () => {
    const { tyro, person, createClient, press } = await till();
    expect(createClient).not.toHaveBeenCalled();
    createClient.mockRejectedValueOnce(new Error('offline'));
    tyro.pair();
    await expect.poll(() => person.alerts).toEqual([expect.stringContaining('could not be loaded')]);
    tyro.pair();
    await press('Pair');
    expect(createClient.mock.lastCall?.[1]).toMatchObject({ posProductVersion: 'Web Ver latest' });
  });
});

describe('a purchase', () => {
  it('completes once, though a question is answered after it, and is in the day’s report', async () => {
    const { tyro, press } = await till();
    const heard = callbacks();
    tyro.iclient.initiatePurchase(purchase, heard);
    tyro.iclient.cancelCurrentTransaction();
    await press('Approve with a tip');
    heard.questionCallback.mock.calls[0][1]('YES');
    expect(heard.transactionCompleteCallback.mock.calls).toMatchObject([[{ result: 'APPROVED', baseAmount: '20.00', tipAmount: '200' }]]);

    const terminalBusinessDay = new Date().toLocaleDateString('sv-SE').replaceAll('-', '');
    const report = await new Promise(answer =>
      tyro.iclient.reconciliationReport({ terminalBusinessDay, type: 'summary', format: 'xml' }, answer),
    );
    expect(report).toMatchObject({ data: expect.stringContaining('purchases="22.00"') });
  });

  it('is not started without the vendor’s script', async () => {
    const { tyro, createClient } = await till();
    const heard = callbacks();
    createClient.mockRejectedValue(new Error('offline'));
    tyro.iclient.initiatePurchase(purchase, heard);
    await expect.poll(() => heard.transactionCompleteCallback.mock.calls).toEqual([[{ result: 'NOT STARTED' }]]);
  });
});

it('shows the terminal’s words as text, never as markup', async () => {
  const { tyro } = await till();
  expect(tyro.formatReceipt('A\n<b>')).toBe('<pre>A\n&#60;b&#62;</pre>');
  expect(tyro.formatResult({ result: 'APPROVED', cardType: 'Visa' })).toBe('<div>Result: APPROVED</div><div>Card type: Visa</div>');
});
