/*
 * Takes a docket to the pay page, finds the bill it was paid with, and marks a failed payment as
 * settled. Opening a new bill needs an order that has reached the server and a shop with the
 * fitting type. A mark goes through `storeMove` with the rule from `paying`, which decides on the
 * order handed to it and can decline. The docket as staff saw it therefore travels along to the
 * write, beside the newest one the board has.
 */
import { inject } from '@angular/core';
import { type Docket, singleBillDocket } from '#pos/orders';
import { PayPage } from '#pos/payment/payatshop';
import { hasTill, isPaid, OrderState } from '#records';
import { billsOfOrders } from '#records/bills';
import { doneFields } from '#records/confirm';
import { tellFailure } from '#ui';
import { BoardPart } from '../board-part';
import type { BoardDay } from '../feed/board-day';
import type { Move } from '../moves/move-rules';
import { storeMove } from '../moves/store-move';
import type { Developers } from '../tools/developers';

/**
 * `piid` is optional, and when it is left out the stored one stays as it is.
 */
type Payment = { paid: 'paid' | 'app-paid'; piid?: string };

/** An order that is done has only waited for its money, and now leaves. A payment that came after staff had `seen` it stands. */
const paying =
  (seen: Docket, { paid, piid }: Payment, freesTable: boolean): Move =>
  order => {
    // If staff saw 'pay-failed' and the order has become 'app-paid' since, the rule returns
    // `undefined` and nothing is written. A paid order whose mark is still the one that was seen
    // can be marked again.
    if (isPaid(order) && order.orderinfo.paid !== seen.orderinfo.paid) return undefined;
    // `doneFields` gets a copy that already carries the new mark, because the order passed in
    // still has the old one. In other states just the payment fields change, so an order in the
    // kitchen stays where it is.
    const isDone = order.detail.state === OrderState.done;
    return {
      'orderinfo.paid': paid,
      ...(piid !== undefined && { 'orderinfo.piid': piid }),
      ...(isDone && doneFields({ ...order, orderinfo: { ...order.orderinfo, paid } }, freesTable)),
    };
  };

/** From one docket to its payment. */
export class DocketPayment extends BoardPart {
  private readonly payPage = inject(PayPage);

  constructor(
    private readonly day: BoardDay,
    private readonly developers: Developers,
  ) {
    super();
  }

  /**
   * The server is asked about first, so an order that has not arrived there gets the alert
   * whatever type the shop has.
   */
  async singlepay(order: Docket) {
    if (!(await this.day.hasReachedServer(order))) {
      const subHeader = "This order doesn't exist on the server yet. Please re-connect internet and retry.";
      await this.screen.ask('pay', () => this.messages.alert({ header: 'Can not process yet.', subHeader }));
    } else if (this.shop.POSTYPE !== 'table' && this.shop.POSTYPE !== 'prepay') this.screen.presentToast('POS features are locked.');
    else await this.openNewBill(order);
  }

  /**
   * `pending` is cleared on a new object that goes to the pay page; the docket on the board is not
   * changed by this.
   */
  private openNewBill(order: Docket) {
    return this.payPage.openCheckout({ dockets: [{ ...singleBillDocket(order, new Date()), pending: false }] });
  }

  /** The one that it was paid with. */
  async billOf({ orderkey, orderinfo, detail }: Docket) {
    // An admin may look at a docket of another shop, so its own shop key is used then. Other users
    // search among the bills of the shop they are in.
    const bills = await this.db.currentList(billsOfOrders(this.gv.user?.admin ? detail.shopkey : this.shop.shopkey, [orderkey]));
    // Another one may have held money for it, which was given back.
    return bills.find(({ id }) => id === orderinfo.billKey) ?? bills.at(0);
  }

  /**
   * Reading the bill and opening the page share one `try`, so a failure of either is reported and
   * does not escape to the caller.
   */
  async showpaydata(order: Docket) {
    try {
      // A slow answer must not open a bill over the page that staff have gone to since.
      const bill = await this.screen.heldInView.latest('bill search', this.billOf(order));
      if (bill) await this.payPage.openCheckout({ bill });
      else await this.screen.ask('pay', () => this.messages.alert({ header: 'No record found', buttons: ['Ok'] }));
    } catch (error) {
      tellFailure(this.messages, 'The bill could not be read.', error);
    }
  }

  /**
   * Each choice carries a function as its value, and it runs after the sheet has been answered.
   * Cancel brings no function, so nothing happens.
   */
  async markAsPaid(order: Docket) {
    const choice = (text: string, value: () => unknown) => ({ text, value });
    // The docket is looked up when the button is chosen, not when the sheet opens, so the new bill
    // has changes that came in between.
    const manual = choice('Manual Pay', () => this.openNewBill(this.day.newest(order)));
    // The tools are fetched inside the callback, so they are not asked for until a developer picks
    // this entry.
    const developers = [
      choice('Mark as paid with datas (dev)', async () => (await this.developers.tools()).markAsPaidDatas()),
      choice('Mark as app-paid (dev)', () => this.markPaid(order, { paid: 'app-paid' })),
      choice('Mark as app-paid with piid (dev)', () => this.markWithPaymentId(order)),
    ];
    const buttons = [
      ...(hasTill(this.shop) ? [manual] : []),
      choice('Mark as paid', () => this.markPaid(order, { paid: 'paid' })),
      ...(this.gv.user?.developer ? developers : []),
      'Cancel' as const,
    ];
    const chosen = await this.screen.ask('pay', () => this.messages.sheet({ header: 'Payment failed', buttons }));
    if (typeof chosen === 'function') await chosen();
  }

  private async markWithPaymentId(order: Docket) {
    const piid = await this.screen.ask('piid', () =>
      this.messages.prompt({ header: 'Enter piid', subHeader: 'order.orderinfo.piid', field: { label: 'piid' }, ok: 'Enter' }),
    );
    // A dismissed prompt marks nothing. An entered text is stored as it is, together with
    // 'app-paid'.
    if (piid !== undefined) await this.markPaid(order, { paid: 'app-paid', piid });
  }

  /**
   * `newest` is what the move is stored on, and `seen` is what it is compared with. Passing the
   * newest for both would hide a payment that came while the sheet was open.
   */
  private async markPaid(seen: Docket, payment: Payment) {
    const newest = this.day.newest(seen);
    try {
      // No `order` in the answer means that the record is gone, and no `fields` means that the
      // rule declined. A successful mark shows no message.
      const { order, fields } = await storeMove(this.db, newest, paying(seen, payment, this.gv.autoRemovePaidDocketWhenDone));
      if (!order) this.screen.presentToast('This order no longer exists.');
      else if (!fields) this.screen.presentToast('This order has already been paid.');
    } catch (error) {
      tellFailure(this.messages, 'The order was not marked as paid.', error);
    }
  }
}
