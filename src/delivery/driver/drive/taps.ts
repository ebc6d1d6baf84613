import { inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { CloudFunctions, Database, deleteField, increment, serverTime, type Writes } from '#platform';
import {
  type Changes,
  deliveryPath,
  DeliveryStatus,
  dialNumber,
  fieldChange,
  type Order,
  orderPath,
  OrderState,
  showsAsPaid,
  userPath,
} from '#records';
import { askOnce, tellFailure, tellIfQueued } from '#ui';
import { copyClipboard, dial } from '#ui/dial';
import type { Driver } from '../driver';
import type { Job } from '../job';
import type { Drive } from './drive';

/**
 * What the driver does with the job in hand. Without a connection the steps are queued; the access rules turn away any that
 * would undo a cancellation.
 */
export class DriveTaps {
  private readonly db = inject(Database);
  private readonly functions = inject(CloudFunctions);
  private readonly nav = inject(NavController);

  constructor(
    private readonly driver: Driver,
    private readonly drive: Drive,
  ) {}

  async pickedup() {
    const { item: job, order } = this.drive;
    const { messages } = this.driver;
    if (!job || !order || job.status !== DeliveryStatus.accepted) return;
    const leavesBoard = showsAsPaid(order.orderinfo) && !order.detail.processdone;
    const done: Changes<Order> = { 'detail.state': OrderState.done, 'detail.processdone': leavesBoard || undefined };
    try {
      const outcome = await this.db.batch(
        writes => {
          writes.update(orderPath(job.order.orderkey), done);
          writes.update(deliveryPath(job.id), { status: DeliveryStatus.pickedUp });
        },
        undefined,
        `the pick-up of order #${job.order.orderno}`,
      );
      tellIfQueued(messages, outcome);
      this.drive.calcEstimatetime();
    } catch (error) {
      tellFailure(messages, 'The pick-up was not stored.', error);
    }
  }

  async sureComplete() {
    const job = this.drive.item;
    if (!job) return;
    const ask = () => this.driver.messages.confirm({ header: 'Are you sure this service is done?', ok: 'Yes, I am', cancel: 'No' });
    if (this.drive.deliverystatus >= DeliveryStatus.onTheWay || (await askOnce(this.drive.heldForJob, 'complete', ask)))
      await this.completed(job);
  }

  /** One commit, which the rules take only once: a delivery is never counted twice. */
  private async completed(job: Job) {
    const { user } = this.driver.gv;
    if (!user) return;
    this.driver.getdriverdata();
    await this.end(job, 'The delivery was not completed.', writes => {
      writes.update(deliveryPath(job.id), { status: DeliveryStatus.delivered });
      writes.update(orderPath(job.order.orderkey), { 'detail.state': OrderState.done });
      writes.update(userPath(user.uid), {
        'deliverydata.firstdelivery': user.deliverydata?.firstdelivery ? undefined : serverTime(),
        'deliverydata.deliverycount': increment(1),
      });
    });
  }

  /** The next driver starts without this one's estimate and notices. */
  async canceldelivery() {
    const job = this.drive.item;
    const buttons = ['Give up this delivery', { text: 'Keep going', role: 'cancel' }] as const;
    const ask = () => this.driver.messages.alert({ header: 'Do you want to cancel?', buttons });
    if (!job || !(await askOnce(this.drive.heldForJob, 'give up', ask))) return;
    const afresh = { estimatetime: deleteField(), sentWaitingNoti: deleteField(), sentArrivingNoti: deleteField() };
    const isGivenUp = await this.end(job, 'The delivery is still yours.', writes =>
      writes.update(deliveryPath(job.id), { status: DeliveryStatus.open, delivery: null, ...afresh }),
    );
    if (isGivenUp) await (this.driver.hasOthers(job) ? this.nav.navigateBack('/home') : this.driver.endDrive());
  }

  /** The job leaves the screen at once, and comes back when the write is refused. */
  private async end(job: Job, whatFailed: string, fill: (writes: Writes) => void): Promise<boolean> {
    const { held, messages } = this.driver;
    if (held.has(`ending ${job.id}`)) return false;
    this.driver.ended.add(job.id);
    try {
      const storing = this.db.batch(fill, undefined, `the delivery of order #${job.order.orderno}`);
      tellIfQueued(messages, await held.latest(`ending ${job.id}`, storing));
      return true;
    } catch (error) {
      this.driver.ended.delete(job.id);
      tellFailure(messages, whatFailed, error);
      return false;
    } finally {
      held.release(`ending ${job.id}`);
    }
  }

  sendWaitingFood() {
    const title = 'Driver is still waiting at the restaurant.';
    return this.sendNoti('sentWaitingNoti', title, 'Your food is taking little more time to prepare.');
  }

  sendArrivalNoti() {
    return this.sendNoti('sentArrivingNoti', 'Driver has arrived', 'Please collect your order');
  }

  /** The stamp takes the button away, so a notice that did not go out gets none, and can be tried again. */
  private async sendNoti(stamp: 'sentWaitingNoti' | 'sentArrivingNoti', title: string, body: string) {
    const { item: job, heldForJob: held } = this.drive;
    const { messages } = this.driver;
    if (!job || held.has(stamp)) return;
    const { uid, contact } = job.customer ?? {};
    // A customer who has ordered in a browser gets no push, with an account or without.
    const otherwise = stamp === 'sentArrivingNoti' && contact ? ` If nobody comes, please call ${contact}.` : '';
    try {
      if (uid) await held.latest(stamp, this.functions.get('/sendNoti', { uid, title, body, sound: 'default' }, { relay: true }));
      messages.toast(uid ? `Notification has sent.${otherwise}` : `Customer needs to update SERVORA${otherwise && `.${otherwise}`}`);
      await this.db
        .update(deliveryPath(job.id), fieldChange<Job>(stamp, serverTime()))
        .catch(error => console.warn('A notice was not noted.', error));
    } catch (error) {
      console.warn('A notice did not go out.', error);
      messages.toast('Please call to the restaurant.');
    }
    held.release(stamp);
  }

  call(contact: string | null | undefined) {
    dial(this.driver, contact);
  }

  async contactTo(contact: string | null | undefined) {
    const ask = () => this.driver.messages.sheet({ header: contact || 'Contact', buttons: ['Call', 'SMS', 'Copy', 'Cancel'] });
    const way = await askOnce(this.drive.heldForJob, 'contact', ask);
    const number = dialNumber(contact);
    if (way === 'Copy' && number) await copyClipboard(this.driver, number, `Contact. ${number} has been copied.`);
    else if (way) dial(this.driver, contact, { sms: way === 'SMS' });
  }

  copyClipboard(text: string) {
    return copyClipboard(this.driver, text);
  }
}
