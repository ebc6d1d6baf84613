import { inject, Injectable, InjectionToken } from '@angular/core';
import { arrayRemove, arrayUnion, Database, type Freshness, Held, type WriteOutcome } from '#platform';
import { docPath, type DocPath } from '#records';

/** One kind of job for one order on one printer. */
export interface ClaimedJob {
  order: string;
  /** The kind of job and the printer: "docket Kitchen@10.0.0.7". */
  route: string;
}

/** An element of `claims` in `list/{shopkey}/autoconfirm/prints`. */
interface Claim extends ClaimedJob {
  device: string;
  /** The device's time, in ms. */
  at: number;
}

type Claims = { claims?: Claim[] };
const claimsPath = (shopkey: string) => docPath<Claims>('list', shopkey, 'autoconfirm/prints');

/** How long a docket waits for a connection that failed just as its order came in. */
export const claimPatienceMs = new InjectionToken<number>('claimPatienceMs', { providedIn: 'root', factory: () => 15_000 });
/** It waits as long again and again while the device reaches no printer. Then the print service is to tell staff. */
const MOST_WAITS = 4;
/** Devices hear of an order within moments of each other. */
const KEPT_MS = 5 * 60_000;
const DROPPED_AT_ONCE = 20;

/** Decides which of a shop's devices prints an order on the printers they share: the one whose claim the server took first. */
@Injectable({ providedIn: 'root' })
export class PrintClaims {
  private readonly db = inject(Database);
  private readonly patienceMs = inject(claimPatienceMs);

  /** The jobs that another device prints. In doubt none: a docket too many is noticed, a missing one is not. */
  async lost<Job extends ClaimedJob>(
    shopkey: string,
    device: string,
    jobs: Job[],
    awaitsAnswer: boolean,
    canPrint: () => Promise<boolean>,
  ): Promise<Job[]> {
    if (!jobs.length) return [];
    const path = claimsPath(shopkey);
    const own = jobs.map(({ order, route }): Claim => ({ order, route, device, at: Date.now() }));
    const claiming = this.db.merge(path, { claims: arrayUnion(...own) });
    if (!awaitsAnswer) {
      claiming.catch(error => console.warn('The other devices may print these orders too.', error));
      return [];
    }

    const claims = await this.storedClaims(path, claiming, canPrint);
    this.dropOld(path, claims);
    const first = ({ order, route }: Job) => claims.find(claim => claim.order === order && claim.route === route);
    return jobs.filter(job => (first(job)?.device ?? device) !== device);
  }

  /** As the server holds them once it has this device's. None when it refuses or stays silent: all later dockets wait for this. */
  private async storedClaims(path: DocPath<Claims>, claiming: Promise<WriteOutcome>, canPrint: () => Promise<boolean>): Promise<Claim[]> {
    const held = new Held();
    // Watched while they are on their way, the claims are back with the answer, which saves asking for them after it.
    const stored = new Promise<Claim[]>((resolve, reject) => {
      claiming.catch(reject);
      const next = (data: Claims | undefined, { fromCache, pending }: Freshness) => fromCache || pending || resolve(data?.claims ?? []);
      held.open('claims', () => this.db.watchDoc(path, { next, error: reject, metadata: true }));
    });
    try {
      return (await Promise.race([stored, this.patience(held, canPrint)])) ?? [];
    } catch (error) {
      console.warn('Printing without the word of the other devices.', error);
      return [];
    } finally {
      held.releaseAll();
    }
  }

  /**
   * Ends when the device is to print without an answer. Not while it reaches no printer: its docket would come out only when the network
   * is back, and another device may have printed the order long before.
   */
  private async patience(held: Held, canPrint: () => Promise<boolean>) {
    const halfMs = this.patienceMs / 2;
    for (let waits = 0, isAble = false; waits < MOST_WAITS && !isAble; waits++) {
      await held.wait('patience', halfMs);
      isAble = await held.latest('patience', canPrint());
      // The printer may have come back with the network, and the answer is on its way.
      await held.wait('patience', halfMs);
    }
  }

  private dropOld(path: DocPath<Claims>, claims: Claim[]) {
    const old = claims.filter(({ at }) => Date.now() - at > KEPT_MS);
    if (old.length < DROPPED_AT_ONCE) return;
    this.db.update(path, { claims: arrayRemove(...old) }).catch(error => console.warn('Old claims stay.', error));
  }
}
