import { Injectable } from '@angular/core';
import { arrayRemove, arrayUnion, Database } from '#platform';

/** An element of `claims` in `list/{shopkey}/autoconfirm/prints`. */
interface Claim {
  order: string;
  /** The printers that the device has selected. Devices with different ones do not print for each other. */
  route: string;
  device: string;
}

/** Devices hear of an order within moments of each other, so the latest claims are enough. */
const KEPT = 50;

/** Decides which of a shop's devices prints an order on the printers they share: the one whose claim the server took first. */
@Injectable({ providedIn: 'root' })
export class PrintClaims {
  constructor(private readonly db: Database) {}

  /** The orders that another device prints. In doubt none: a docket too many is noticed, a missing one is not. */
  async lost(shopkey: string, orders: string[], route: string, device: string): Promise<string[]> {
    const path = `list/${shopkey}/autoconfirm/prints`;
    try {
      const outcome = await this.db.merge(path, { claims: arrayUnion(...orders.map((order): Claim => ({ order, route, device }))) });
      if (outcome === 'queued') return [];
      const { claims = [] } = (await this.db.get<{ claims?: Claim[] }>(path, { serverOnly: true })) ?? {};
      this.dropOldest(path, claims, orders);
      const winnerOf = (order: string) => claims.find(claim => claim.order === order && claim.route === route)?.device ?? device;
      return orders.filter(order => winnerOf(order) !== device);
    } catch (error) {
      console.warn('Printing without asking the other devices.', error);
      return [];
    }
  }

  private dropOldest(path: string, claims: Claim[], current: string[]) {
    const oldest = claims.slice(0, -KEPT).filter(({ order }) => !current.includes(order));
    if (oldest.length < KEPT) return;
    this.db.update(path, { claims: arrayRemove(...oldest) }).catch(error => console.warn('Old claims stay.', error));
  }
}
