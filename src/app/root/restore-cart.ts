import type { Injector } from '@angular/core';
import type { Release } from '#platform';
import { reloadApp } from '#ui';
import type { GlobalVarService } from '../global-var.service';
import { AuthDataService } from '../session/auth-data.service';
import { KeptCart } from '../session/kept-cart';

/** Gives a reloaded tab its cart back. Only lines that may have been ordered need more code, and a word from the server. */
export async function restoreCart(injector: Injector) {
  const keptCart = injector.get(KeptCart);
  const kept = await keptCart.read();
  // Whoever filled the cart may have signed out in another tab.
  if (!kept || (kept.uid && kept.uid !== (await injector.get(AuthDataService).knownUser())?.uid)) return keptCart.emptyCart();
  keptCart.restore(kept);
  if (keptCart.sent) await injector.get((await import('#ordering/cart/card')).InterruptedOrder).resume(keptCart.sent);
}

/** The back button may wake a page that the browser had put aside, with lines that a later page of the tab has ordered since. */
export function renewWokenCart(gv: GlobalVarService): Release {
  const woken = ({ persisted }: PageTransitionEvent) => persisted && gv.cart.length && !gv.directorder && void reloadApp();
  globalThis.addEventListener?.('pageshow', woken);
  return () => globalThis.removeEventListener?.('pageshow', woken);
}
