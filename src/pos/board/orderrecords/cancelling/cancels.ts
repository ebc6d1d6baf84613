/*
 * Carries out a cancellation once its lines and reason are settled, without asking for either.
 * cancelitemfunc changes the order through OrderCancels, then notifies the customer and either
 * refunds a fully cancelled order or closes one whose remaining lines are served. tellMarketplace
 * is a separate step for the caller, to be taken after a true answer, since it reports the order
 * as cancelled.
 */
import { inject } from '@angular/core';
import { CloudFunctions, Database } from '#platform';
import { cancelFee, type CancelReason, cancelSummary, OrderCancels } from '#pos/entry/cancel';
import type { Docket } from '#pos/orders';
import { type Changes, lineKey, LineState, type Order, OrderState } from '#records';
import { cancelling } from '#records/line-changes';
import { activeLines } from '#records/lines';
import { Messages } from '#ui';
import type { DocketCards } from '../list/docket-cards';
import type { OrderMoves } from '../moves/order-moves';
import { insist } from './insist';
import type { Refunds } from './refunds';

/**
 * Fields to write beside the cancellation: the fee where there is a piid, and zeroed totals once
 * no active line is left.
 */
const amountsOf = (order: Order): Changes<Order> => ({
  ...(order.orderinfo.piid && { 'orderinfo.cancelfee': cancelFee(order) }),
  ...(!activeLines(order.detail.item).length && { 'orderinfo.calcedtotal': 0, 'orderinfo.activeitem': 0 }),
});

/**
 * True for an empty item list too, as `every` finds nothing against it.
 */
const isAllServed = ({ detail, itemstate }: Order) =>
  detail.item.every((line, at) => line.canceled || itemstate?.[lineKey(at)] === LineState.served);

/** Stores a cancellation, and has kitchen, customer, card and marketplace follow it. */
export class Cancels {
  /**
   * inject() needs an injection context, so an instance must be created inside one, for example in
   * a field initialiser of a component.
   */
  private readonly orderCancels = inject(OrderCancels);
  private readonly affunction = inject(CloudFunctions);
  private readonly db = inject(Database);
  private readonly messages = inject(Messages);

  constructor(
    private readonly cards: DocketCards,
    private readonly moves: OrderMoves,
    private readonly refunds: Refunds,
  ) {}

  cancelallfunc(order: Docket, reason: CancelReason) {
    return this.cancelitemfunc(order, 'all', reason);
  }

  /** Answers whether anything was cancelled. */
  async cancelitemfunc(docket: Docket, lineIds: string[] | 'all', reason: CancelReason) {
    this.cards.clearCheckItem(docket);
    const cancelled = await this.orderCancels.cancel(docket, cancelling(lineIds, reason), amountsOf);
    // Ends here without notice or refund when nothing was cancelled.
    if (!cancelled) return false;

    const { order, lines, isWhole } = cancelled;
    const { uid, piid, refunded } = order.orderinfo;
    if (isWhole) {
      void this.moves.sendNoti('default', 'Order cancelled by restaurant', cancelSummary(lines), uid);
      // Awaited, so a caller that goes on to tellMarketplace does so after the refund has
      // succeeded or been given up.
      if (piid && !refunded) await this.refunds.refundRest(order, lines);
    } else {
      void this.moves.sendNoti('default', 'Part of order cancelled by restaurant', lines.map(line => line.menuname).join(', '), uid);
      // Looks at the returned order, in which the lines just cancelled no longer stand in the way
      // of done.
      if (isAllServed(order) && order.detail.state !== OrderState.done) await this.moves.autoChangeOrderState(docket, 'done');
    }
    return true;
  }

  async tellMarketplace({ orderinfo: { uberOrderId, orderno } }: Docket, reason: CancelReason) {
    if (!uberOrderId) return;
    const body = { uberOrderId, canceled: reason.canceled, cancelReason: reason.cancelreason };
    // insist repeats this on request, so the body must stay the same between tries; it is built
    // once, above.
    await insist(this.db, this.messages, () => this.affunction.post('/uberCancelOrder', body), {
      header: 'Uber was not told',
      message: `Order #${orderno} is cancelled here, but its driver may still come. Try again, or cancel it with Uber directly.`,
    });
  }
}
