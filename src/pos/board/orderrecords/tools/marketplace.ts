/** The shop's link to the delivery marketplace. The home page completes a sign-in with the code that comes back. */
import { environment } from '#platform';
import { leaveForSignIn, signOutAtMarketplace, unlinkStore } from '#platform/marketplace';
import { DAY_MS, toDate, type UberStoreLink } from '#records';
import { askOnce, tellFailure } from '#ui';
import type { Board } from '../../board';

const VALID_MS = 25 * DAY_MS;

export function isSignedIn(link: UberStoreLink | null | undefined, now: Date) {
  const signedIn = toDate(link?.loginDate);
  return !!link && (!signedIn || now.getTime() - signedIn.getTime() < VALID_MS);
}

export async function signIn(board: Board) {
  const origin = globalThis.location?.origin ?? environment.appWebOrigin;
  const address = await leaveForSignIn(board.storage, origin);
  const { app, outside, native } = board.shell;
  if (!native) return location.assign(address);

  board.held.open('marketplace', () =>
    app.links$.subscribe(link => {
      const query = link.startsWith(`${origin}/`) ? new URL(link).searchParams : undefined;
      const code = query?.get('code');
      if (!code && !link.startsWith(environment.marketplace.signOutAddress)) return;
      void outside.closeInApp();
      void board.navCtrl.navigateRoot('/home', { queryParams: code ? { code, state: query?.get('state') } : {} });
    }),
  );
  await outside.openInApp(address);
}

export async function disconnect(board: Board) {
  const { db, shopkey, messages, shell } = board;
  if (!(await askOnce(board.heldInView, 'marketplace', () => messages.confirm({ header: 'Disconnect UberEats', ok: 'Confirm' })))) return;
  try {
    await unlinkStore(db, shopkey);
  } catch (error) {
    return tellFailure(messages, 'The shop was not disconnected.', error);
  }
  await signOutAtMarketplace(shell);
  await board.navCtrl.navigateRoot('/home');
}
