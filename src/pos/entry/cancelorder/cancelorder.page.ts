/*
 * Lets staff tick lines of an order, asks a reason for each, and hands the lot to OrderCancels as
 * one edit. Rows are copies made when the screen opens, tied to their lines by id, and nothing is
 * stored before confirm. If the cancellation is refused, the screen stays open with its ticks. If
 * it succeeds, the customer is notified and the screen closes, asking its opener to reload.
 */
import { Component, inject, type OnInit } from '@angular/core';
import { PushSender } from '#app/push';
import type { Docket } from '#pos/orders';
import { type Changes, type Order, type OrderLineExtra, roundToCent, shownOptions, sumOf } from '#records';
import { cancelling, type KnownLine, withLineIds } from '#records/line-changes';
import { activeLines } from '#records/lines';
import { Dialogs, type Inputs, Messages } from '#ui';
import { UiModule } from '#ui/controls';
import { askToCall, OrderCancels } from '../cancel';

/** Dollars, for a delivery of which anything is cancelled. */
const DELIVERY_CANCEL_FEE = 5;

interface Row {
  lineId: string;
  /**
   * False is not ticked, true is ticked without a reason, and a string is the code of the reason.
   */
  name: string;
  /** The reason's code once one is chosen. */
  checked: boolean | string;
  canceled: KnownLine['canceled'];
  extra: OrderLineExtra[];
}

function amountsLeft({ orderinfo: { ordertotal, pickup }, detail }: Order): Changes<Order> {
  // Takes off all cancelled lines, earlier ones included, because ordertotal itself is not lowered
  // here. With 5.1 ordered and a line of 2.2 cancelled, 2.9 is left.
  const calcedtotal = roundToCent(ordertotal - sumOf(detail.item, line => (line.canceled ? line.total : 0)));
  return {
    'orderinfo.calcedtotal': calcedtotal,
    'orderinfo.activeitem': activeLines(detail.item).length,
    ...(pickup === 'delivery' && calcedtotal !== ordertotal && { 'orderinfo.cancelfee': DELIVERY_CANCEL_FEE }),
  };
}

/** Cancels chosen lines of an order, each for a reason of its own. It refunds nothing. */
@Component({
  selector: 'app-cancelorder',
  imports: [UiModule],
  templateUrl: './cancelorder.page.html',
  styleUrl: './cancelorder.page.scss',
})
export class CancelorderPage implements OnInit {
  declare readonly opensWith: Inputs<CancelorderPage, 'order' | 'showCont'>;
  declare readonly closesWith: { reload?: true; showCont?: 'business' };

  order!: Docket;
  showCont!: 'business';

  rows: Row[] = [];
  /** The typed reason, which all rows share. */
  cancelreason = '';
  isSubmitting = false;
  protected readonly reasons = [
    { code: 'outstock', label: 'Out of stock temporarily.' },
    { code: 'incorrect', label: 'Information incorrect.' },
    { code: 'callyou', label: 'Will call you right back.' },
    { code: 'inperson', label: 'Write in person:' },
  ];

  private readonly cancels = inject(OrderCancels);
  private readonly pushSender = inject(PushSender);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);

  ngOnInit() {
    // The ids let an edit find its line again in the stored order, even between two lines of the
    // same dish.
    this.rows = withLineIds(this.order.detail.item).map(line => {
      const { lineId, menuname: name, canceled } = line;
      return { lineId, name, canceled, checked: false, extra: shownOptions(line) };
    });
  }

  get ticked() {
    return this.rows.filter(row => row.checked);
  }

  get hasAllReasons() {
    const hasReason = ({ checked }: Row) => checked !== true && (checked !== 'inperson' || !!this.cancelreason.trim());
    // The length is checked because every() is also true of an empty list.
    return this.ticked.length > 0 && this.ticked.every(hasReason);
  }

  type(row: Row, text: string) {
    this.cancelreason = text;
    // Clearing the text keeps the row ticked but takes its reason away, so confirm is blocked
    // again.
    row.checked = text ? 'inperson' : true;
  }

  async confirm() {
    if (!this.hasAllReasons || this.isSubmitting) return;
    if (this.order.orderinfo.paid === 'app-paid')
      return void this.messages.toast('This order was paid online. Please use "Cancel & Refund".', { color: 'danger', duration: 5000 });

    // One edit for each row, as the reasons differ. The typed text goes only with rows that chose
    // to write one.
    const edits = this.ticked.map(({ lineId, checked }) =>
      cancelling([lineId], { canceled: checked, ...(checked === 'inperson' && { cancelreason: this.cancelreason.trim() }) }),
    );
    this.isSubmitting = true;
    // The edits run one after the other, each on the result of the last, but are stored in a
    // single change. Ids are filled in between them, since each edit looks for its line by id.
    const cancelled = await this.cancels.cancel(
      this.order,
      (lines, order) => edits.reduce((edited, edit) => withLineIds(edit(edited, order)), lines),
      amountsLeft,
    );
    this.isSubmitting = false;
    // Staff have already been told why, so there is nothing to add here.
    if (!cancelled) return;

    const title = cancelled.isWhole ? 'Order cancelled by restaurant' : 'Part of your order cancelled';
    void this.pushSender.sendNoti('default', title, cancelled.lines.map(line => line.menuname).join(', '), cancelled.order.orderinfo.uid);
    askToCall(this.messages, cancelled.order);
    await this.dialogs.close(this, { reload: true, showCont: this.showCont });
  }

  close() {
    return this.dialogs.close(this, {});
  }
}
