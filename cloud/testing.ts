import { startCloud, type LocalCloud } from './server';

let shared: Promise<LocalCloud> | undefined;

/** The one cloud of this test worker, with its data in memory. A test takes a project of its own, and never closes it. */
export async function testCloud(): Promise<LocalCloud> {
  const cloud = await (shared ??= startCloud({ ownerToken: true }));
  // An earlier test may have written tomorrow, and the clock would stay there.
  cloud.firestore.clock.restart();
  return cloud;
}
