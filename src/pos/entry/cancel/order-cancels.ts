import { inject, Injectable } from '@angular/core';
import { GlobalVarService } from '#app';
import { Database, isUnreachable, serverTime, type Writes } from '#platform';
import { type Docket, OrderLines } from '#pos/orders';
import { SavedBills } from '#pos/payment';
import {
  billPath,
  type Changes,
  deliveriesPath,
  deliveryPath,
  DeliveryStatus,
  isPaid,
  type Order,
  type OrderLine,
  orderPath,
  OrderState,
  type Query,
} from '#records';
import { billsOfOrders, holdsPayments } from '#records/bills';
import { LineChangeRefused, type LineEdit } from '#records/line-changes';
import { activeLines } from '#records/lines';
import { Messages, tellFailure, tellIfQueued } from '#ui';

export type CancelReason = Pick<OrderLine, 'canceled' | 'cancelreason'>;

export interface Cancelled {
  /** With its lines and their states as they are now. */
  order: Order;
  /** Those that this cancellation has struck out. */
  lines: OrderLine[];
  /** No line is left, so the order is cancelled too. */
  isWhole: boolean;
}

class PaymentsHeld extends Error {
  override readonly message = 'Please refund all payments first.';
}

const isEmptied = (order: Order) => !activeLines(order.detail.item).length;
const struckOut = (after: Order, before: Order) =>
  after.detail.item.filter((line, at) => line.canceled && !before.detail.item[at].canceled);

/** Cancels lines of a stored order. With the last one the order goes, and its own bill and its delivery job in the same commit. */
@Injectable({ providedIn: 'root' })
export class OrderCancels {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly orderLines = inject(OrderLines);
  private readonly savedBills = inject(SavedBills);
  private readonly messages = inject(Messages);

  /** `edit` marks the lines, `amounts` gives the sums that follow. Answers nothing when it was refused; staff have been told why. */
  async cancel(docket: Docket, edit: LineEdit, amounts: (after: Order) => Changes<Order>): Promise<Cancelled | undefined> {
    try {
      const [bills, jobs, isPartlyPaid] = await Promise.all([this.ownBills(docket), this.openJobs(docket), this.hasSavedPayments(docket)]);
      const holdsMoney = docket.orderinfo.paid !== 'app-paid' && (isPartlyPaid || bills.some(({ data }) => holdsPayments(data.data ?? [])));
      const endAlong = (writes: Writes) => {
        for (const { id } of bills) writes.delete(billPath(id));
        for (const { id } of jobs) writes.update(deliveryPath(id), { status: DeliveryStatus.cancelled, delivery: null });
      };
      const { before, after, outcome } = await this.orderLines.change(docket.orderkey, {
        lines: edit,
        allowPaid: !!docket.orderinfo.paid,
        fields: (after, before) => {
          if (isPaid(before) && !isPaid(docket)) throw new LineChangeRefused('paid');
          if (!isEmptied(after) && !struckOut(after, before).length) throw new LineChangeRefused('changed');
          if (isEmptied(after) && holdsMoney) throw new PaymentsHeld();
          return { ...amounts(after), ...(isEmptied(after) && this.endFields(before)) };
        },
        alongside: (writes, after) => isEmptied(after) && endAlong(writes),
      });
      tellIfQueued(this.messages, outcome);
      return { order: after, lines: struckOut(after, before), isWhole: isEmptied(after) };
    } catch (error) {
      if (error instanceof LineChangeRefused || error instanceof PaymentsHeld)
        this.messages.toast(error.message, { color: 'danger', duration: 5000 });
      else tellFailure(this.messages, 'Nothing was cancelled.', error);
      return undefined;
    }
  }

  private endFields({ detail: { state, tableno } }: Order): Changes<Order> {
    const { uid = null, name = null } = this.gv.user ?? {};
    return {
      'detail.state': OrderState.cancelled,
      'detail.processdone': true,
      'orderinfo.ongoingorder': false,
      'detail.canceled': { uid, name, time: serverTime(), stateWas: state },
      ...(tableno != null && { 'detail.tableno': null, 'detail.tablenowas': tableno }),
    };
  }

  /** Not the bill of an online payment: the money is still the shop's, and goes back only on that bill. */
  private async ownBills({ orderkey, detail }: Docket) {
    const bills = await this.known(billsOfOrders(detail.shopkey, [orderkey]));
    return bills.filter(({ data }) => data.orderkeyArr?.length === 1 && !data.onlinepay);
  }

  /** A job that has been delivered stays: its driver has earned the fee. */
  private async openJobs({ orderkey, orderinfo, detail }: Docket) {
    if (orderinfo.pickup !== 'delivery') return [];
    const jobs = await this.known({
      collection: deliveriesPath,
      where: [
        ['order.orderkey', '==', orderkey],
        ['shop.shopkey', '==', detail.shopkey],
      ],
    });
    return jobs.filter(({ data }) => data.status !== DeliveryStatus.delivered);
  }

  /** Its table has paid a part, and no other order is left through which that saved bill would be found again. */
  private async hasSavedPayments({ orderkey, detail: { shopkey, tableno } }: Docket) {
    const saved = tableno ? await this.savedBills.find(shopkey, tableno) : undefined;
    const orderkeys = saved?.tbldata[0]?.orderkeyArr ?? [];
    if (!saved || !orderkeys.includes(orderkey) || !holdsPayments(saved.bill)) return false;
    const others = await Promise.all(orderkeys.filter(key => key !== orderkey).map(key => this.db.current(orderPath(key))));
    return others.every(other => !other || other.detail.state === OrderState.cancelled);
  }

  /** Without a connection, those that the device has seen. */
  private known<T>(query: Query<T>) {
    return this.db.currentList(query).catch((error: unknown) => {
      if (isUnreachable(error)) return [];
      throw error;
    });
  }
}
