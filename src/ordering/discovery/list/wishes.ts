/*
 * Takes the name of a restaurant the customer misses, looks for listed shops that match, and
 * stores the request. Typing starts `checkShopExist` after a pause, which fills `maybelist`;
 * `sendstore` writes the wish with the current search place. The name stays in `storeinfo` until
 * it has been sent, so a refused or failed request can be tried again.
 */
import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { Database, type Held, serverTime } from '#platform';
import { slugOf } from '#records';
import { wishstoresPath } from '#records/account';
import { searchesOfCustomers } from '#records/shop-search';
import { Messages, tellFailure, tellIfQueued } from '#ui';
import { type ListedShop, listedShops, WIDEST } from './listed-shop';
import type { SearchPlace } from './place';
import { TYPING_PAUSE_MS } from './search';

/** A customer asks for a restaurant that is not listed. */
export class Wishes {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly messages = inject(Messages).withDefaults({ toast: { duration: 2500 } });

  storeinfo = '';
  /** Shops that may be the restaurant which the customer is about to ask for. */
  maybelist: ListedShop[] = [];
  sending = false;

  constructor(
    private readonly place: SearchPlace,
    private readonly held: Held,
  ) {}

  typeStoreName(text: string) {
    this.storeinfo = text;
    this.held.after('namePause', TYPING_PAUSE_MS, () => void this.checkShopExist());
  }

  /** The restaurant may be there already, only out of range. */
  async checkShopExist() {
    // The name is reduced to a slug first, so "Sushi-Go!" finds shops with the keyword "sushigo".
    const queries = searchesOfCustomers(slugOf(this.storeinfo));
    const found = await this.held.latest('matches', Promise.all(queries.map(query => this.db.list(query)))).catch(error => {
      console.warn('No shop of that name could be looked for.', error);
      return [];
    });
    // A shop without a known distance counts as infinitely far and is left out. The limit is
    // exclusive: exactly 100 km is too far.
    this.maybelist = listedShops(found.flat(), this.place.point, new Date()).filter(({ distance = Infinity }) => distance < WIDEST.km);
  }

  async sendstore() {
    const { gv, messages, storeinfo } = this;
    // `sending` is set before the first await, so a second tap in the same moment stops here and
    // one wish is stored.
    if (this.sending || !storeinfo.trim()) return;
    if (gv.contactWaitMs()) return this.presentToast('Too many submition in short time.\nPlease try it later.');

    this.sending = true;
    try {
      const { searchtype, curlat, curlng, address } = this.place;
      const { outcome } = await this.db.add(wishstoresPath, {
        uid: gv.user?.uid ?? null,
        searchtype,
        storeinfo,
        lat: curlat ?? null,
        lng: curlng ?? null,
        address: address ?? null,
        createdDate: serverTime(),
      });
      // Counted after the write, so a request that failed does not use up the customer's
      // allowance.
      gv.setcontactlimit();
      tellIfQueued(messages, outcome, 'Store Submitted. Thank you.');
      this.storeinfo = '';
      // Looks again with the field cleared, which replaces the matches for the name just sent.
      await this.checkShopExist();
    } catch (error) {
      tellFailure(messages, 'The request was not sent.', error);
    } finally {
      this.sending = false;
    }
  }

  presentToast(message: string) {
    this.messages.toast(message);
  }
}
