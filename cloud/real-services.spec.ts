import { expect, it, onTestFinished, vi } from 'vitest';
import { realServices } from './real-services';
import { settings } from './settings';

it('leads each card and payment to the vendor that has named it, and takes no test card beside a real one', async () => {
  const fetch = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json({ id: 'pi_2', status: 'succeeded' }));
  const before = settings.cardForm;
  onTestFinished(() => {
    settings.cardForm = before;
    fetch.mockRestore();
  });
  expect(realServices()).toEqual({});
  settings.cardForm = { address: 'https://cards.example', key: 'secret' };
  const { cards } = realServices();
  const chargeWith = (token: string) =>
    cards?.charge({ attempt: 'a', cents: 450, card: { type: 'scheme', token, lastFour: '', expiryMonth: '', expiryYear: '' } });

  expect(await chargeWith('cus_1/pm_1')).toEqual({ status: 'authorised', pspReference: 'pi_2' });
  await cards?.release('pi_2');
  expect(fetch.mock.calls.length).toBe(2);
  await expect(chargeWith('authorised')).rejects.toThrow('is not connected');
  await expect(cards?.release('993617895195570C')).rejects.toThrow('is not connected');
});
