import { inject } from '@angular/core';
import { GlobalVarService, ServerTimeService } from '#app';
import { Database, errorCode, Held, keepWatching, Shell } from '#platform';
import { addDays, businessDay, type Coordinates, type DeliveryJob, deliveryPath, DeliveryStatus, earningOf, sumOf } from '#records';
import { completedBetween, runningJobsOf } from '#records/delivery-log';
import { askOnce, Messages } from '#ui';
import type { Job } from './job';

const SLOW_ANSWER_MS = 5000;

/** Who drives: where he is, which jobs are his, and what he has earned today. */
export class Driver {
  readonly gv = inject(GlobalVarService);
  readonly shell = inject(Shell);
  readonly messages = inject(Messages).withDefaults({ toast: { duration: 3000 } });
  private readonly db = inject(Database);
  private readonly serverTime = inject(ServerTimeService);
  /** What runs while the page is open. */
  readonly held = new Held();

  /** In degrees. */
  curlat: number | null = null;
  curlng: number | null = null;
  /** How far the server's clock, which stamps orders and notices, is ahead of the device's, in ms. */
  clockOffset = 0;

  /** His unfinished jobs. Absent until they are known. */
  acceptedList?: Job[];
  /** Those that this page has completed or given up, or whose cancellation it has told. */
  readonly ended = new Set<string>();
  todayearning = 0;
  lastdata?: DeliveryJob;

  constructor(readonly endDrive: () => Promise<void>) {}

  get position(): Coordinates | undefined {
    return this.curlat === null || this.curlng === null ? undefined : { latitude: this.curlat, longitude: this.curlng };
  }

  async compareClocks() {
    const asked = Date.now();
    const told = await this.serverTime.getServerTime().catch(() => undefined);
    // After a slow answer nobody knows when the server looked at its clock.
    if (told && Date.now() - asked < SLOW_ANSWER_MS) this.clockOffset = told.getTime() - (asked + Date.now()) / 2;
  }

  chkdriverhasdelivery(changed: () => void) {
    const uid = this.gv.user?.uid;
    if (!uid) return;
    this.held.open('accepted', () =>
      keepWatching(this.db, runningJobsOf(uid), {
        next: ({ docs }) => {
          const jobs = docs.map(({ id, data }): Job => ({ ...data, id })).sort((a, b) => a.status - b.status);
          for (const job of this.acceptedList ?? []) if (!jobs.some(({ id }) => id === job.id)) void this.explainLoss(job);
          this.acceptedList = jobs;
          changed();
        },
      }),
    );
  }

  /** A cancellation takes the driver off the job, and with that his right to read it. One that he has ended on another device stays readable. */
  private async explainLoss(job: Job) {
    if (this.ended.has(job.id)) return;
    const isCancelled = this.db.get(deliveryPath(job.id), { serverOnly: true }).then(
      stored => stored?.status === DeliveryStatus.cancelled,
      error => errorCode(error) === 'permission-denied',
    );
    if (await this.held.latest(`loss of ${job.id}`, isCancelled)) await this.ordercancelled(job);
  }

  hasOthers({ id }: Job) {
    return !!this.acceptedList?.some(other => other.id !== id);
  }

  /** A driver who has other jobs stays with them. */
  async ordercancelled(job: Job) {
    const { id, order } = job;
    if (this.ended.has(id)) return;
    this.ended.add(id);
    const subHeader = this.hasOthers(job) ? `#${order.orderno}` : undefined;
    const tell = () => this.messages.alert({ header: 'This order has been cancelled', subHeader, buttons: ['Got it'] });
    if ((await askOnce(this.held, `cancelled ${id}`, tell)) && !this.hasOthers(job)) await this.endDrive();
  }

  getdriverdata() {
    const driver = this.gv.user?.uid;
    if (!driver) return;
    const today = businessDay(new Date(), 0).start;
    this.held.open('earnings', () =>
      keepWatching(this.db, completedBetween(today, addDays(today, 1), { driver }), {
        next: ({ docs }) => {
          this.todayearning = sumOf(docs, ({ data }) => earningOf(data));
          this.lastdata = docs.at(0)?.data;
        },
      }),
    );
  }
}
