import { inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService } from '#app';
import type { Held } from '#platform';

/** Sends home whoever turns out to have no shop. Call it while the page is being made. */
export function homeWithoutShop(held: Held) {
  const nav = inject(NavController);
  void held.latest('shop', inject(AuthDataService).knownShop()).then(shop => !shop && nav.navigateRoot('/home'));
}
