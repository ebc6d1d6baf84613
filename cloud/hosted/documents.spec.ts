import type { Firestore } from 'firebase-admin/firestore';
import { expect, it, vi } from 'vitest';
import { hostedDocuments } from './documents';

it.each([
  [10, 'Transaction lock timeout.', 'stored'],
  [14, 'The service is unavailable.', 'stored'],
  [3, 'Transaction is invalid or closed.', 'stored'],
  [3, 'Nested arrays are not allowed.', 'failed'],
  [undefined, 'The function refuses.', 'failed'],
])('after the failure %s "%s" a transaction ends as %s', async (code, message, end) => {
  const runTransaction = vi.fn().mockRejectedValueOnce({ code, message }).mockResolvedValue('stored');
  const documents = hostedDocuments({ runTransaction } as unknown as Firestore);
  expect(await documents.transaction(async () => '').catch(() => 'failed')).toBe(end);
});
