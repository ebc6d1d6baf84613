/*
 * Stores the app's options, with minver and lockver both at 1.0.0.
 */
import type { AppOptions } from '#records';
import type { Seeding } from './seeding';

export function seedApp({ documents }: Seeding) {
  documents.set('app/options', { minver: '1.0.0', lockver: '1.0.0' } satisfies AppOptions);
}
