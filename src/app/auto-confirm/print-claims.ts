import { inject, Injectable, InjectionToken } from '@angular/core';
import { arrayRemove, arrayUnion, Database, type Freshness, Held, pause } from '#platform';
import { DAY_MS, docPath, type DocPath, type PrinterSetting } from '#records';

/** One kind of job for one order on one printer. */
export interface ClaimedJob {
  order: string;
  /** The kind of job and the printer: "docket Kitchen@10.0.0.7". */
  route: string;
}

/** An element of `claims` in `list/{shopkey}/autoconfirm/prints`. The first for a job says which device prints it. */
export interface Claim extends ClaimedJob {
  device: string;
  /** The device's time, in ms. */
  at: number;
  /** Added when the docket is out, or its device is still up and tells staff what keeps it. */
  seenTo?: true;
  /** From a device that did not see to it. */
  takenOver?: true;
}

/** How this device claims a docket on that printer, unless no other device reaches it. */
export type ClaimOn = (printer: PrinterSetting) => Claim | undefined;

type Claims = { claims?: Claim[] };
const claimsPath = (shopkey: string) => docPath<Claims>('list', shopkey, 'autoconfirm', 'prints');
const firstFor = ({ order, route }: ClaimedJob, claims: Claim[]) => claims.find(claim => claim.order === order && claim.route === route);

/** How long a docket waits for a connection that failed just as its order came in. */
export const claimPatienceMs = new InjectionToken<number>('claimPatienceMs', { providedIn: 'root', factory: () => 15_000 });
/** It waits as long again and again while the device reaches no printer. Then the print service is to tell staff. */
const MOST_WAITS = 4;
/** How long a device has for a docket before it tells the others that it sees to it still. Twice as long, and it counts as dead. */
export const seeingToMs = new InjectionToken<number>('seeingToMs', { providedIn: 'root', factory: () => 60_000 });
/** Devices hear of an order within moments of each other. */
const KEPT_MS = 5 * 60_000;
const DROPPED_AT_ONCE = 20;

/** Decides which of a shop's devices prints an order on the printers they share: the one whose claim the server took first. */
@Injectable({ providedIn: 'root' })
export class PrintClaims {
  private readonly db = inject(Database);
  private readonly patienceMs = inject(claimPatienceMs);
  private readonly seeingToMs = inject(seeingToMs);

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
    this.dropOld(path, device, claims);
    return jobs.filter(job => (firstFor(job, claims)?.device ?? device) !== device);
  }

  /** Tells the other devices that this one has not died over a docket. */
  async seeTo(shopkey: string, claim: Claim, printing: Promise<void>) {
    try {
      await Promise.race([printing, pause(this.seeingToMs)]);
      await this.db.merge(claimsPath(shopkey), { claims: arrayUnion<Claim>({ ...claim, seenTo: true }) });
    } catch (error) {
      console.warn('Another device may print this docket too.', error);
    }
  }

  /** The lost jobs of a device that has died over them. Of those that wait for them, one gets them. */
  async takeOver<Job extends ClaimedJob>(shopkey: string, device: string, lost: Job[], canPrint: () => Promise<boolean>): Promise<Job[]> {
    const path = claimsPath(shopkey);
    const forgotten = (claims: Claim[]) => {
      const seenTo = claims.filter(claim => claim.seenTo);
      return lost.filter(job => {
        const holder = firstFor(job, claims);
        // It may be this device's already, if the answer to the last try was lost.
        return holder && !firstFor(job, seenTo) && (!holder.takenOver || holder.device === device);
      });
    };
    for (const since = Date.now(); lost.length;) {
      await pause(2 * this.seeingToMs);
      // A device that has slept meanwhile may wake tomorrow.
      if (Date.now() - since > KEPT_MS) break;
      try {
        const stored = await this.db.get(path, { serverOnly: true });
        if (!forgotten(stored?.claims ?? []).length) break;
        if (!(await canPrint())) continue;
        const taken = await this.db.transactionNow(async transaction => {
          const { claims = [] } = (await transaction.get(path)) ?? {};
          const jobs = forgotten(claims);
          const holders = jobs.map(job => firstFor(job, claims));
          const own = { device, at: Date.now(), takenOver: true } as const;
          transaction.update(path, { claims: claims.map(claim => (holders.includes(claim) ? { ...claim, ...own } : claim)) });
          return jobs;
        });
        if (taken) return taken;
      } catch (error) {
        console.warn('Another look for forgotten dockets follows.', error);
      }
    }
    return [];
  }

  /**
   * Whether another device prints what this one was long kept from printing. `afterOutage`: the cloud has only just answered again, and nobody
   * has heard of the claim before.
   */
  async isTakenOver(shopkey: string, claim: Claim, afterOutage: boolean): Promise<boolean> {
    return (afterOutage || Date.now() - claim.at >= this.seeingToMs) && this.isAnothers(shopkey, claim, afterOutage);
  }

  /** The same without sparing young dockets the wait, for one that this device owed when it was closed: it may never have been its own. */
  async isAnothers(shopkey: string, claim: Claim, afterOutage = false): Promise<boolean> {
    // The live queries follow the relay within moments.
    if (this.db.offline && !afterOutage) return false;
    const claims = await this.storedClaims(claimsPath(shopkey), Promise.resolve(), async () => true);
    return (firstFor(claim, claims)?.device ?? claim.device) !== claim.device;
  }

  /** As the server holds them once it has this device's. None when it refuses or stays silent: all later dockets wait for this. */
  private async storedClaims(path: DocPath<Claims>, claiming: Promise<unknown>, canPrint: () => Promise<boolean>): Promise<Claim[]> {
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

  /** Another device's clock may be wrong, and one that was switched off may come back hours later with a docket that was taken over. */
  private dropOld(path: DocPath<Claims>, device: string, claims: Claim[]) {
    const old = claims.filter(claim => Date.now() - claim.at > (claim.device === device && !claim.takenOver ? KEPT_MS : DAY_MS));
    if (old.length < DROPPED_AT_ONCE) return;
    this.db.update(path, { claims: arrayRemove(...old) }).catch(error => console.warn('Old claims stay.', error));
  }
}
