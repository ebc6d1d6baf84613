import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { Cloud, Database, unlessSilent } from '#platform';

/**
 * A browser that has become a staff device since it was loaded would lose unsent payments with its page. So it is loaded once more before
 * its first till opens. Without a connection that has to wait for the next time.
 */
export const withLastingCache: CanActivateFn = async (_route, { url }) => {
  const db = inject(Database);
  if (!inject(Router).navigated || !inject(Cloud).needsRestart || db.offline) return true;
  if (!(await unlessSilent(db.delivered().then(() => true)))) return true;
  globalThis.location.assign(url);
  return false;
};
