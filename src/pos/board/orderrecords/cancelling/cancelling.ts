/*
 * Takes a cancellation from the password lock through the questions staff answer to the change on
 * the order and what follows from it. checkCancelLock leads to cancelitem for ticked lines or to
 * cancelall for the whole order; both normally get a reason from askReason and end in
 * cancelitemfunc, which hands the change to OrderCancels. After that come the customer's notice,
 * the refund of an online payment, or the move to done. A closed question yields no reason, and
 * the path ends there with nothing cancelled. Marketplace orders use their own reason codes, and
 * tellMarketplace runs last, once cancelitemfunc has answered true.
 */
import { inject } from '@angular/core';
import { ManagementLock } from '#app/management-lock';
import { CloudFunctions } from '#platform';
import { cancelorderModal } from '#pos/entry';
import { askToCall, cancelFee, type CancelReason, cancelSummary, OrderCancels } from '#pos/entry/cancel';
import type { Docket } from '#pos/orders';
import { type Changes, lineKey, LineState, type Order, OrderState } from '#records';
import { isMarketplaceOrder } from '#records/confirm';
import { cancelling, lineIdsOf } from '#records/line-changes';
import { activeLines, comboOf } from '#records/lines';
import { rich, type Wording } from '#ui';
import { BoardPart } from '../board-part';
import type { BoardDay } from '../feed/board-day';
import type { DocketCards } from '../list/docket-cards';
import type { OrderMoves } from '../moves/order-moves';
import { insist } from './insist';
import type { Refunds } from './refunds';

/** The first is preselected; the one without a `cancelreason` is typed. */
type Reasons = (CancelReason & { label: string })[];

/**
 * Picking the second entry gives { canceled: 'outstock', cancelreason: 'Out of stock' }; the label
 * is for the screen and is dropped by askReason.
 */
const shopReasons: Reasons = [
  { canceled: 'cancelorder', label: 'Cancel without message', cancelreason: 'Order cancelled' },
  { canceled: 'outstock', label: 'Out of Stock', cancelreason: 'Out of stock' },
  { canceled: 'incorrect', label: 'Incorrect information', cancelreason: 'Incorrect menu information' },
  { canceled: 'callyou', label: 'will call you right back', cancelreason: 'call you right back' },
  { canceled: 'inperson', label: 'Enter custom comment' },
];

/**
 * The keys are the codes that tellMarketplace sends as `canceled`, so they must stay as the
 * marketplace function expects them. Each label doubles as the reason text, as in KITCHEN_CLOSED
 * with 'Kitchen Closed'; OTHER has none and leads to typing.
 */
const marketplaceReasons: Reasons = [
  ...Object.entries({
    KITCHEN_CLOSED: 'Kitchen Closed',
    STORE_CLOSED: 'Store Closed',
    CUSTOMER_CALLED_TO_CANCEL: 'Customer Called to Cancel',
    RESTAURANT_TOO_BUSY: 'Restaurant too Busy',
  }).map(([canceled, label]) => ({ canceled, label, cancelreason: label })),
  { canceled: 'OTHER', label: 'Other Reason' },
];

/**
 * Spread first into the question, so that a `message` given after it replaces this one, as
 * cancelallreason does.
 */
const WHOLE_ORDER = { header: 'Cancel All', message: rich`<p>Do you want to cancel this order?</p>`, cancel: 'No', ok: 'Yes' };

/**
 * Handed to OrderCancels, which gets from it the extra fields to write. Spreading a missing piid
 * or a `false` adds no key, so an order without an online payment gets no fee, and one that still
 * has active lines keeps its totals.
 */
const amountsOf = (order: Order): Changes<Order> => ({
  ...(order.orderinfo.piid && { 'orderinfo.cancelfee': cancelFee(order) }),
  ...(!activeLines(order.detail.item).length && { 'orderinfo.calcedtotal': 0, 'orderinfo.activeitem': 0 }),
});

/**
 * Cancelled lines count as settled: one cancelled and two served lines give true, while a line
 * with no entry in itemstate gives false. The key comes from the position in the full item list,
 * so the list must not be filtered first.
 */
const isAllServed = ({ detail, itemstate }: Order) =>
  detail.item.every((line, at) => line.canceled || itemstate?.[lineKey(at)] === LineState.served);

/** What staff are asked before an order, or some of its lines, is cancelled, and what the kitchen, the customer, the card and the marketplace then hear of it. */
export class Cancelling extends BoardPart {
  private readonly lock = new ManagementLock(this.screen.heldInView);
  private readonly orderCancels = inject(OrderCancels);
  private readonly affunction = inject(CloudFunctions);

  constructor(
    private readonly day: BoardDay,
    private readonly cards: DocketCards,
    private readonly moves: OrderMoves,
    private readonly refunds: Refunds,
  ) {
    super();
  }

  /**
   * Handed to askReason as its way to get typed text; a closed prompt gives no text, and so no
   * cancellation.
   */
  customCancelReasonAll() {
    return this.typeReason('Cancel All');
  }

  customCancelReasonItem() {
    return this.typeReason('Cancel Item');
  }

  uberCancelAllReason() {
    return this.typeReason('Cancel All', 'Enter Reason', 'Enter reason');
  }

  cancelorder(order: Docket) {
    return this.dialogs.open(this.screen.heldInView, cancelorderModal, { order, showCont: 'business' });
  }

  /**
   * The docket is marked as not opened before the password is asked, so that holds even when the
   * lock is not passed. An unset lockCancelOrder becomes false through `!!`.
   */
  async checkCancelLock(kind: 'item' | 'all', order: Docket) {
    this.day.mark(order, { isOpened: false });
    const words = { header: 'Cancel Order Locked', placeholder: 'Enter password' };
    if (!(await this.lock.passes(!!this.shop.POS_options?.lockCancelOrder, words))) return;
    await (kind === 'item' ? this.cancelitem(order) : this.cancelall(order));
  }

  /**
   * The order of the checks matters. Without a piid there is no online payment to decide about; an
   * already cancelled order can at most be owed its refund; one already refunded needs a reason
   * but no talk of money. What is left is a live order with a payment not yet given back, and for
   * that staff choose between part and all.
   */
  async cancelall(order: Docket) {
    if (!order.orderinfo.piid) return this.cancelallreason(order);
    if (order.detail.state === OrderState.cancelled) return this.offerOwedRefund(order);
    if (order.orderinfo.refunded) return this.cancelallreason(order);
    const way = await this.screen.ask('cancel', () =>
      this.messages.alert({
        header: 'Refund App Pay',
        message:
          'This cancel will refund customer Credit Card payment and accur cancel fee on your account. Are you sure to cancel this order?',
        buttons: [
          { text: 'No', role: 'cancel' },
          { text: 'Partly refund ONLY.', value: 'part' },
          { text: 'Yes, cancel ALL and refund.', value: 'all' },
        ],
      }),
    );
    // A partial refund leaves the order and its lines uncancelled.
    if (way === 'part') await this.refunds.cancelapppaidpartly(order);
    // The refund is checked before the reason is asked, because a refusal found after cancelling
    // would leave a cancelled order whose money cannot go back this way.
    if (way === 'all' && (await this.refunds.arePossible(order))) await this.cancelallreason(order);
  }

  /**
   * Reached for a cancelled order that has a piid. The whole item list goes along to word the
   * refund's reason; the amount is worked out from the order itself.
   */
  private async offerOwedRefund(order: Docket) {
    if (order.orderinfo.refunded) return this.screen.presentToast('This order has been cancelled and refunded.');
    const message = 'This order is cancelled, but the customer has not got the money back yet.';
    const ask = () => this.messages.confirm({ header: 'Refund App Pay', message, cancel: 'No', ok: 'Refund' });
    if (await this.screen.ask('cancel', ask)) await this.refunds.refundRest(order, order.detail.item);
  }

  /**
   * Marketplace orders turn off here, since their reasons need other codes. The hint about picking
   * single items is added while the order is unpaid.
   */
  async cancelallreason(order: Docket) {
    if (isMarketplaceOrder(order)) return this.uberCancel(order);
    const hint = rich`<p class="warn">*If you want to cancel several items only, <br/>touch the items first on the order<br/>(un-paid orders only)</p>`;
    const message = order.orderinfo.paid ? WHOLE_ORDER.message : rich`${WHOLE_ORDER.message}${hint}`;
    const reason = await this.askReason(shopReasons, { ...WHOLE_ORDER, subHeader: this.placeOf(order), message }, () =>
      this.customCancelReasonAll(),
    );
    if (reason) await this.cancelallfunc(order, reason);
  }

  /**
   * The marketplace is told when cancelallfunc answers true. Telling it earlier could call off a
   * delivery for an order that still stands here.
   */
  async uberCancel(order: Docket) {
    const reason = await this.askReason(marketplaceReasons, { ...WHOLE_ORDER, subHeader: 'Uber' }, () => this.uberCancelAllReason());
    if (reason && (await this.cancelallfunc(order, reason))) await this.tellMarketplace(order, reason);
  }

  /**
   * Works on the lines ticked on the docket, widened to the combos they belong to, so that no part
   * of a combo is left behind.
   */
  async cancelitem(order: Docket) {
    const lines = order.detail.item;
    const ticked = lines.filter(line => line.checked);
    if (!ticked.length) return this.screen.presentToast('No checked items to cancel');
    // Filtering the full list, not joining the combos, keeps the order's sequence and holds each
    // line once, even when two ticked lines share a combo. Lines cancelled earlier drop out.
    const meant = lines.filter(line => !line.canceled && ticked.some(one => comboOf(lines, one).includes(line)));
    // With activeitem at 3, three meant lines make this true and two make it false. For a
    // marketplace order, true means the whole order goes, and the reason is asked again from the
    // other list.
    const isLast = meant.length === order.activeitem;
    // The marketplace must hear of it, in its own codes.
    if (isLast && order.orderinfo.uberOrderId) return this.uberCancel(order);

    // Taken before the question opens, from the same lines that staff see listed, so what they
    // confirm is what is passed on.
    const ids = lineIdsOf(lines, line => meant.includes(line));
    const list = meant.map(({ menuname, quantity }) => rich`<li>${menuname} x${quantity}</li>`);
    const question = {
      header: meant.length > 1 ? 'Cancel Items' : 'Cancel Item',
      subHeader: this.placeOf(order),
      message: rich`<p>Are you sure want to cancel below item${ticked.length > 1 ? 's' : ''}?</p><ul>${list}</ul>`,
      cancel: 'Close',
      ok: 'Done',
    };
    const reason = await this.askReason(shopReasons, question, () => this.customCancelReasonItem());
    if (reason) await this.cancelitemfunc(order, ids, reason);
  }

  /**
   * A table number wins over a dine-in number: tableno 5 in a shop of type 'table' reads "Table.
   * 5". A pickup that is neither 'dinein' nor 'delivery' reads as Takeaway.
   */
  private placeOf({ orderinfo: { pickup }, detail }: Docket) {
    if (pickup !== 'dinein') return pickup === 'delivery' ? 'Delivery' : 'Takeaway';
    const number = detail.tableno || detail.dineinno;
    return number ? `${this.shop.POSTYPE === 'table' ? 'Table' : 'Dine-in'}. ${number}` : 'Dine-in';
  }

  /**
   * Options carry their index as value, which leads back to the entry in `choices`. With
   * shopReasons, 1 gives 'outstock' at once, while 4 has no cancelreason and opens the text
   * prompt.
   */
  private async askReason(
    choices: Reasons,
    question: { header: string; subHeader: string; message: Wording; cancel: string; ok: string },
    askForText: () => Promise<string | undefined>,
  ): Promise<CancelReason | undefined> {
    const options = choices.map(({ label }, at) => ({ label, value: at, checked: at === 0 }));
    const chosen = await this.screen.ask('cancel', () => this.messages.choose({ ...question, options }));
    // Compared with undefined because 0, the preselected first entry, is a valid answer.
    if (chosen === undefined) return undefined;
    const { canceled, cancelreason } = choices[chosen];
    // Text is trimmed before the test below, so blanks alone never become a reason.
    const text = cancelreason ?? (await askForText())?.trim();
    return text ? { canceled, cancelreason: text } : undefined;
  }

  /** The question stays until something is typed, or it is closed. */
  private typeReason(header: string, message = 'Enter custom reason', placeholder = message) {
    const field = { label: placeholder, placeholder, attributes: { maxlength: 300 } };
    return this.screen.ask('cancel', () =>
      this.messages.prompt({ header, message, field, cancel: 'Close', ok: 'Done', check: text => !!text.trim() }),
    );
  }

  /**
   * Passes on the true or false of cancelitemfunc, on which uberCancel depends.
   */
  cancelallfunc(order: Docket, reason: CancelReason) {
    return this.cancelitemfunc(order, 'all', reason);
  }

  /** Answers whether anything was cancelled. */
  async cancelitemfunc(docket: Docket, lineIds: string[] | 'all', reason: CancelReason) {
    // Happens before the outcome is known, so a cancellation that fails has gone through this as
    // well.
    this.cards.clearCheckItem(docket);
    // Nothing below runs unless this yields a result, so no customer is notified and no money
    // returned for a cancellation that did not happen.
    const cancelled = await this.orderCancels.cancel(docket, cancelling(lineIds, reason), amountsOf);
    if (!cancelled) return false;

    // From here on the returned order counts, not the docket passed in. isWhole also comes from
    // the result, so the branch does not hang on whether 'all' or a list of ids was given.
    const { order, lines, isWhole } = cancelled;
    const { uid, piid, refunded } = order.orderinfo;
    if (isWhole) {
      // Not awaited: a slow notice must not hold up the refund.
      void this.moves.sendNoti('default', 'Order cancelled by restaurant', cancelSummary(lines), uid);
      // Skipping refunded orders keeps a payment from being given back again. The wait can be
      // long, as the refund may ask staff to try again, and the marketplace is told after it.
      if (piid && !refunded) await this.refunds.refundRest(order, lines);
    } else {
      void this.moves.sendNoti('default', 'Part of order cancelled by restaurant', lines.map(line => line.menuname).join(', '), uid);
      // Cancelling the last unserved line can finish an order: with two lines served and the third
      // now cancelled, nothing is left to bring. An order already done is not moved again.
      if (isAllServed(order) && order.detail.state !== OrderState.done) await this.moves.autoChangeOrderState(docket, 'done');
    }
    askToCall(this.messages, order);
    return true;
  }

  /**
   * Returns quietly for an order without a uberOrderId. If staff give up on the request, the
   * cancellation here still stands, which is what the message tells them.
   */
  async tellMarketplace({ orderinfo: { uberOrderId, orderno } }: Docket, reason: CancelReason) {
    if (!uberOrderId) return;
    const body = { uberOrderId, canceled: reason.canceled, cancelReason: reason.cancelreason };
    await insist(this.db, this.messages, () => this.affunction.post('/uberCancelOrder', body), {
      header: 'Uber was not told',
      message: `Order #${orderno} is cancelled here, but its driver may still come. Try again, or cancel it with Uber directly.`,
    });
  }
}
