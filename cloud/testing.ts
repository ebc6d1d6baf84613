import { startCloud, type LocalCloud } from './server';

let shared: Promise<LocalCloud> | undefined;

/** The one cloud of this test worker, with its data in memory. A test takes a project of its own, and never closes it. */
export const testCloud = (): Promise<LocalCloud> => (shared ??= startCloud({ ownerToken: true }));
