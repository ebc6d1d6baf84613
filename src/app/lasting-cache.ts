import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { Cloud, Database, unlessSilent } from '#platform';
import { reloadApp } from '#ui';

/**
 * A browser that has become a staff device since it was loaded would lose unsent payments with its page. So it is loaded once more before
 * its first till opens. Without a connection that has to wait for the next time.
 */
export const withLastingCache: CanActivateFn = async (_route, { url }) => {
  const [router, db] = [inject(Router), inject(Database)];
  if (!router.navigated || !inject(Cloud).needsRestart || db.offline) return true;
  const asked = router.currentNavigation()?.id;
  const delivered = db.delivered().then(
    () => true,
    () => false,
  );
  // Whoever has gone elsewhere meanwhile is not fetched back.
  if (!(await unlessSilent(delivered)) || router.currentNavigation()?.id !== asked) return true;
  return !(await reloadApp(url));
};
