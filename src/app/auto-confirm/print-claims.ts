import { Injectable } from '@angular/core';
import { arrayRemove, arrayUnion, Database, pause } from '#platform';

export interface Claimant {
  device: string;
  /** The printers that the device has selected. Devices with different ones do not print for each other. */
  route: string;
}

/** An element of `claims` in `list/{shopkey}/autoconfirm/prints`. */
interface Claim extends Claimant {
  order: string;
  /** The device's time, in ms. */
  at: number;
}

/** How long a docket waits for a connection that failed just as its order came in. */
const PATIENCE_MS = 15_000;
/** Devices hear of an order within moments of each other. */
const KEPT_MS = 5 * 60_000;
const DROPPED_AT_ONCE = 20;

/** Decides which of a shop's devices prints an order on the printers they share: the one whose claim the server took first. */
@Injectable({ providedIn: 'root' })
export class PrintClaims {
  constructor(private readonly db: Database) {}

  /** The orders that another device prints. In doubt none: a docket too many is noticed, a missing one is not. */
  async lost(shopkey: string, orders: { id: string; pending: boolean }[], claimant: Claimant): Promise<string[]> {
    const path = `list/${shopkey}/autoconfirm/prints`;
    const own = orders.map(({ id }): Claim => ({ ...claimant, order: id, at: Date.now() }));
    try {
      const claiming = this.db.merge(path, { claims: arrayUnion(...own) });
      // Nobody else has heard of an order that is still on its way from this device, so there is no answer to wait for.
      if (orders.every(({ pending }) => pending)) {
        claiming.catch(error => console.warn('The other devices may print these orders too.', error));
        return [];
      }
      if ((await claiming) === 'queued') await Promise.race([this.db.delivered(), pause(PATIENCE_MS)]);
      const { claims = [] } = (await this.db.get<{ claims?: Claim[] }>(path, { serverOnly: true })) ?? {};
      this.dropOld(path, claims);
      const first = ({ order, route }: Claim) => claims.find(claim => claim.order === order && claim.route === route);
      return own.filter(claim => (first(claim) ?? claim).device !== claim.device).map(({ order }) => order);
    } catch (error) {
      console.warn('Printing without the word of the other devices.', error);
      return [];
    }
  }

  private dropOld(path: string, claims: Claim[]) {
    const old = claims.filter(({ at }) => Date.now() - at > KEPT_MS);
    if (old.length < DROPPED_AT_ONCE) return;
    this.db.update(path, { claims: arrayRemove(...old) }).catch(error => console.warn('Old claims stay.', error));
  }
}
