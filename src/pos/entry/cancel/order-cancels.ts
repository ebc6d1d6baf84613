import { inject, Injectable } from '@angular/core';
import { GlobalVarService } from '#app';
import { Database, isUnreachable, serverTime, type Writes } from '#platform';
import { type Docket, OrderLines } from '#pos/orders';
import { FreeTenders } from '#pos/payment';
import { type CancelledLines, KitchenPaper } from '#printing';
import { billPath, type Changes, isPaid, type Order, type OrderLine, orderPath, OrderState, type SubBill } from '#records';
import { billsOfOrders, cashOutsGone, holdsPayments, isCounterLine, overpaidOn, unitKey } from '#records/bills';
import { cancelledFields } from '#records/confirm';
import { LineChangeRefused, type LineEdit, withLineIds } from '#records/line-changes';
import { activeLines } from '#records/lines';
import { billOfTender } from '#records/tenders';
import { Messages, tellFailure, tellIfQueued } from '#ui';

export type CancelReason = Pick<OrderLine, 'canceled' | 'cancelreason'>;

class PaymentsHeld extends Error {
  override readonly message = 'Please refund all payments first.';
}

/** Other tills have cancelled the rest. */
class LastDish extends Error {}

/** What was paid for an order that is about to go. */
interface HeldMoney {
  isLeft: boolean;
  /** Deletes what goes with the order. */
  endAlong(writes: Writes): void;
}

interface PartlyPaid {
  orderkeys: string[];
  parts: SubBill[];
}

const isEmptied = (order: Order) => !activeLines(order.detail.item).length;
const struckOut = (after: Order, before: Order) =>
  after.detail.item.filter((line, at) => line.canceled && !before.detail.item[at].canceled);

/** Cancels lines of a stored order. With the last one the order goes, and its own bill in the same commit. */
@Injectable({ providedIn: 'root' })
export class OrderCancels {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly orderLines = inject(OrderLines);
  private readonly paper = inject(KitchenPaper);
  private readonly freeTenders = inject(FreeTenders);
  private readonly messages = inject(Messages);

  /** `edit` marks the lines, `amounts` gives the sums that follow. Answers nothing when it was refused; staff have been told why. */
  async cancel(docket: Docket, edit: LineEdit, amounts: (after: Order) => Changes<Order>): Promise<CancelledLines | undefined> {
    const strikeOut = (money?: HeldMoney) => this.strikeOut(docket, edit, amounts, money);
    try {
      // The till that cancels a dish may be about to ask for the rest, so only the last dish waits for what is known of the order's money.
      const isLast = isEmptied({ ...docket, detail: { ...docket.detail, item: edit(withLineIds(docket.detail.item), docket) } });
      const { before, after, outcome } = await strikeOut(isLast ? await this.moneyOf(docket) : undefined).catch(async (error: unknown) => {
        if (error instanceof LastDish) return strikeOut(await this.moneyOf(docket));
        throw error;
      });
      tellIfQueued(this.messages, outcome);
      const cancelled = {
        order: { ...after, orderkey: docket.orderkey, unheard: outcome === 'queued' },
        lines: struckOut(after, before),
        isWhole: isEmptied(after),
      };
      this.paper.cancelled(cancelled, before);
      return cancelled;
    } catch (error) {
      if (error instanceof LineChangeRefused || error instanceof PaymentsHeld)
        this.messages.toast(error.message, { color: 'danger', duration: 5000 });
      else tellFailure(this.messages, 'Nothing was cancelled.', error);
      return undefined;
    }
  }

  private strikeOut(docket: Docket, edit: LineEdit, amounts: (after: Order) => Changes<Order>, money?: HeldMoney) {
    return this.orderLines.change(docket.orderkey, {
      lines: edit,
      allowPaid: !!docket.orderinfo.paid,
      fields: (after, before) => {
        if (isPaid(before) && !isPaid(docket)) throw new LineChangeRefused('paid');
        if (!isEmptied(after) && !struckOut(after, before).length) throw new LineChangeRefused('changed');
        if (!isEmptied(after)) return amounts(after);
        if (!money) throw new LastDish();
        if (money.isLeft) throw new PaymentsHeld();
        return { ...amounts(after), ...this.endFields(before) };
      },
      alongside: (writes, after) => isEmptied(after) && money?.endAlong(writes),
    });
  }

  private async moneyOf(docket: Docket): Promise<HeldMoney> {
    const [bills, free] = await Promise.all([this.bills(docket), this.freeMoneyOf(docket)]);
    const isLeft = docket.orderinfo.paid !== 'app-paid' && (await this.holdsMoney(docket, [...bills, ...free]));
    // What was paid and given back stays on record.
    const ownBills = docket.orderinfo.refunded ? [] : bills.filter(({ orderkeys }) => orderkeys.length === 1);
    const ended = ownBills.flatMap(({ parts }) => parts);
    // Free money gets a bill of its own, with its way in.
    const kept = [...bills.filter(bill => !ownBills.includes(bill)), ...free].flatMap(({ parts }) => parts);
    const endAlong = (writes: Writes) => {
      for (const { id } of ownBills) writes.delete(billPath(id));
      for (const cashOut of cashOutsGone(docket.detail.shopkey, ended, kept)) writes.delete(cashOut);
    };
    return { isLeft, endAlong };
  }

  private endFields(order: Order): Changes<Order> {
    const { uid = null, name = null } = this.gv.user ?? {};
    return cancelledFields(order, { uid, name, time: serverTime() });
  }

  /**
   * Not that of an online payment: the money is still the shop's, and goes back only on that bill. Without a connection, those that the
   * device has seen.
   */
  private async bills({ orderkey, detail }: Docket) {
    const bills = await this.db.currentList(billsOfOrders(detail.shopkey, [orderkey])).catch((error: unknown) => {
      if (isUnreachable(error)) return [];
      throw error;
    });
    return bills.flatMap(({ id, data }) => (data.onlinepay ? [] : { id, orderkeys: data.orderkeyArr ?? [], parts: data.data ?? [] }));
  }

  /** Wherever it was taken. */
  private async freeMoneyOf({ orderkey, detail }: Docket): Promise<PartlyPaid[]> {
    await this.freeTenders.follow(detail.shopkey);
    return this.freeTenders.of([orderkey]).map(tender => ({ orderkeys: tender.orders, parts: [billOfTender(tender)] }));
  }

  /** One of the bills has been paid in part, and no other order is left through which that one would be found again. */
  private async holdsMoney(docket: Docket, bills: PartlyPaid[]) {
    const areLost = bills.map(async ({ orderkeys, parts }) => {
      if (!holdsPayments(parts)) return false;
      const left = await this.othersOf(docket, orderkeys);
      const dishes = left.flatMap(({ detail }) => detail.item.map(unitKey));
      const isOfOthers = ({ item }: SubBill) => item.every(line => isCounterLine(line) || dishes.includes(unitKey(line)));
      // What has been sold with them stays sold.
      const staysSold = (part: SubBill) => !!part.paydone && (isPaid(docket) || (isOfOthers(part) && !overpaidOn(part)));
      return left.every(isPaid) && holdsPayments(left.length ? parts.filter(part => !staysSold(part)) : parts);
    });
    return (await Promise.all(areLost)).includes(true);
  }

  /** Those of the orders that stand, without the docket. */
  private async othersOf({ orderkey }: Docket, orderkeys: string[]) {
    const others = await Promise.all(orderkeys.filter(key => key !== orderkey).map(key => this.db.current(orderPath(key))));
    return others.flatMap(other => (other && other.detail.state !== OrderState.cancelled ? other : []));
  }
}
