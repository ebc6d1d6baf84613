import { inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { Database, errorCode, keepWatching } from '#platform';
import { addDays, businessDay, type DeliveryJob, deliveryPath, DeliveryStatus, sumOf } from '#records';
import { completedBetween, runningJobsOf } from '#records/delivery-log';
import { askOnce } from '#ui';
import type { Driver } from './driver';
import type { Job } from './job';

/** The jobs that the driver has accepted, and what he has earned today. */
export class OwnJobs {
  private readonly db = inject(Database);
  private readonly nav = inject(NavController);

  /** The unfinished ones. Absent until they are known. */
  acceptedList?: Job[];
  /** Those that this page has completed or given up, or whose cancellation it has told. */
  readonly ended = new Set<string>();
  todayearning = 0;
  lastdata?: DeliveryJob;

  constructor(private readonly driver: Driver) {}

  chkdriverhasdelivery(changed: () => void) {
    const uid = this.driver.gv.user?.uid;
    if (!uid) return;
    this.driver.held.open('accepted', () =>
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
    if (await this.driver.held.latest(`loss of ${job.id}`, isCancelled)) await this.ordercancelled(job);
  }

  /** A driver who has other jobs stays with them. */
  async ordercancelled({ id, order }: Job) {
    if (this.ended.has(id)) return;
    this.ended.add(id);
    const hasOthers = () => this.acceptedList?.some(other => other.id !== id);
    const subHeader = hasOthers() ? `#${order.orderno}` : undefined;
    const { held, messages } = this.driver;
    const tell = () => messages.alert({ header: 'This order has been cancelled', subHeader, buttons: ['Got it'] });
    if ((await askOnce(held, `cancelled ${id}`, tell)) && !hasOthers()) await this.nav.navigateBack('/home');
  }

  getdriverdata() {
    const driver = this.driver.gv.user?.uid;
    if (!driver) return;
    const today = businessDay(new Date(), 0).start;
    this.driver.held.open('earnings', () =>
      keepWatching(this.db, completedBetween(today, addDays(today, 1), { driver }), {
        next: ({ docs }) => {
          this.todayearning = sumOf(docs, ({ data }) => data.delivery?.earning ?? 0);
          this.lastdata = docs.at(0)?.data;
        },
      }),
    );
  }
}
