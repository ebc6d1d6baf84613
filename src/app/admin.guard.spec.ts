import { type ActivatedRouteSnapshot, type Router } from '@angular/router';
import { expect, it, vi } from 'vitest';
import { AdminGuard } from './admin.guard';
import type { GlobalVarService } from './global-var.service';

it.each([
  { who: 'somebody not yet known', user: undefined, path: 'business', opens: false },
  { who: 'a visitor', user: null, path: 'news', opens: false },
  { who: 'an owner', user: { shopowner: 'owner' }, path: 'user', opens: false },
  { who: 'a developer', user: { developer: true }, path: 'other', opens: false },
  { who: 'an owner', user: { shopowner: 'owner' }, path: 'news', opens: true },
  { who: 'an administrator', user: { admin: true }, path: 'business', opens: true },
])('lets $who into $path: $opens', ({ user, path, opens }) => {
  const router = { navigateByUrl: vi.fn() };
  const guard = new AdminGuard({ user } as GlobalVarService, router as unknown as Router);
  expect(guard.canActivate({ url: [{ path }] } as ActivatedRouteSnapshot)).toBe(opens);
  expect(router.navigateByUrl.mock.calls).toEqual(opens ? [] : [['/']]);
});
