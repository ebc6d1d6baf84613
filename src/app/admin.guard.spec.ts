/*
 * Checks whom the admin guard lets through and whom it sends home. Every row runs twice, once with
 * the user already in `GlobalVarService` and once with undefined there, so that the guard has to
 * wait for `knownUser`. Both runs must end alike.
 */
import { DefaultUrlSerializer, type Router, type UrlSegment } from '@angular/router';
import { expect, it } from 'vitest';
import type { Messages } from '#ui';
import { AdminGuard } from './admin.guard';
import type { GlobalVarService } from './global-var.service';
import type { AuthDataService } from './session/auth-data.service';
import type { SessionUser } from './session/session-user';

it.each([
  { who: 'a visitor', user: null, path: 'news', opens: false },
  { who: 'an owner', user: { shopowner: 'owner' }, path: 'user', opens: false },
  { who: 'a developer', user: { developer: true }, path: 'other', opens: false },
  { who: 'an owner', user: { shopowner: 'owner' }, path: 'news', opens: true },
  { who: 'an administrator', user: { admin: true }, path: 'business', opens: true },
])('lets $who into $path: $opens, also when the session learns late who it is', async ({ user, path, opens }) => {
  const serializer = new DefaultUrlSerializer();
  // Parsing with Angular's own serializer gives a real `UrlTree`, whose text is '/' when the guard
  // leads home.
  const router = { parseUrl: (url: string) => serializer.parse(url) } as Router;
  // Hands the promise straight back, so the guard receives the user that the session resolves to.
  const messages = { while: (work: Promise<unknown>) => work } as Messages;
  const session = { knownUser: () => Promise.resolve(user) } as unknown as AuthDataService;
  const route = { url: [{ path } as UrlSegment] };
  for (const known of [user, undefined]) {
    const guard = new AdminGuard({ user: known as SessionUser } as GlobalVarService, session, messages, router);
    expect(String(await guard.canActivate(route))).toBe(opens ? 'true' : '/');
  }
});
