/*
 * Stores the order counter, starting at 1000 with the prefix C.
 */
import type { OrderCounter } from '#records';
import type { Seeding } from './seeding';

export function seedPayment({ documents }: Seeding) {
  documents.set('info/order', { count: 1000, orderprefix: 'C' } satisfies OrderCounter);
}
