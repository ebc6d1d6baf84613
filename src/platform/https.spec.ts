/*
 * Makes one callable request and one file deletion under an HTTPS origin, with `fetch` replaced by
 * a recorder, and compares the full addresses.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { CloudClients } from './cloud-clients';
import { localSettings } from './environment';
import { FileStore } from './files';
import { CloudFunctions } from './functions';

it('a page that came by HTTPS asks for nothing by plain HTTP, which the browser would refuse', async () => {
  const asked: string[] = [];
  const fetching = vi.spyOn(globalThis, 'fetch').mockImplementation(async request => {
    asked.push(new Request(request).url);
    // One answer serves both requests: the callable's value is read from `result`, and the
    // deletion needs only a successful status.
    return Response.json({ result: 'done' });
  });
  onTestFinished(() => fetching.mockRestore());
  const cloud = new CloudClients(localSettings('https://till.example'), { name: 'https' });
  expect(await new CloudFunctions(cloud).call('refundpay')).toBe('done');
  await new FileStore(cloud).delete('pictures/1');
  expect(asked).toEqual([
    'https://till.example/servora/australia-southeast1/refundpay',
    'https://till.example/v0/b/servora/o/pictures%2F1',
  ]);
});
