import { OrderState, printsDocketsAutomatically } from '#records';
import { askOnce, rich, whileShown } from '#ui';
import type { Billing } from './billing';
import { PayPart } from './pay-part';
import type { Placing } from './placing';

/** The buttons that end a paid bill. */
export class Finishing extends PayPart {
  /** Staff have agreed to clear dockets that are still being prepared. */
  private clearDocketAnswered = false;

  constructor(
    private readonly billing: Billing,
    private readonly placing: Placing,
  ) {
    super();
  }

  get button(): { text: string; tap(): unknown } | undefined {
    const { allpaid, paidbefore } = this.sale;
    const { POSTYPE, POS_options } = this.till;
    if (!allpaid) return undefined;
    if (this.gv.saveDocketAndBillWhenAllPaid) return { text: 'Done & Back', tap: () => this.backOnlyButton() };
    const { doneAndProcessdone, finaliseCheckout } = POS_options;
    if (this.isFromEntry) {
      const text = paidbefore ? 'Payment Update' : doneAndProcessdone ? 'Place Order & Clear' : 'Place Order';
      return { text, tap: () => this.placeorder() };
    }
    const clears = POSTYPE !== 'prepay' && !!(doneAndProcessdone || finaliseCheckout);
    return { text: clears ? 'Done & Clear' : 'Done', tap: () => this.done(clears) };
  }

  /** "Checkout" in order entry has led here, and the order is still to be placed. */
  get isDirect() {
    return this.gv.directCheckout && this.billRecord.isNewOrder;
  }

  /** A stored bill that was reset is completed as it was the first time. */
  private get isFromEntry() {
    const isStored = this.gv.billid && !this.billRecord.previousbillid;
    return !isStored && (this.isDirect || (this.till.POSTYPE === 'prepay' && !this.sale.docket.orderkey));
  }

  get clearsTable() {
    const { doneAndProcessdone, finaliseCheckout } = this.till.POS_options;
    return !!doneAndProcessdone || (!!finaliseCheckout && !this.isDirect);
  }

  /** For this bill only. */
  toggleClarAfterPayment() {
    const { shop, POS_options } = this.till;
    const own = shop.POS_options;
    const mode = !own?.doneAndProcessdone && own?.finaliseCheckout && !this.isDirect ? 'finaliseCheckout' : 'doneAndProcessdone';
    POS_options[mode] = !POS_options[mode];
  }

  async done(clears = false, stays = false): Promise<void> {
    const isPaid = this.billRecord.state === 'paid';
    const isCooking = !!this.sale.docket.stateArr?.includes(OrderState.preparing);
    if (this.till.POS_options.finaliseCheckout && !isPaid && isCooking && !this.clearDocketAnswered) return this.showClearDocketAlert();
    await this.checkOut(stays, () => this.billing.complete(clears));
  }

  async showClearDocketAlert() {
    const question = {
      header: 'Clear The Docket',
      message: rich`There are still dockets in preparing.<br />Would you like to clear the table?`,
    };
    if (!(await askOnce(this.held, 'clear docket', () => this.messages.confirm(question)))) return;
    this.clearDocketAnswered = true;
    await this.done(!!this.till.POS_options.finaliseCheckout);
  }

  /** Once the order is placed, only its bill changes. */
  placeorder(stays = false, isConfirmed = false) {
    const clears = !!this.till.POS_options.doneAndProcessdone && !this.sale.paidbefore;
    return this.checkOut(stays, () => (this.billRecord.isNewOrder ? this.placing.place(isConfirmed) : this.billing.complete(clears)));
  }

  /** The kitchen cooks what it has on paper, whatever becomes of this page. So a new order is placed first. */
  async printforkitchen() {
    const { billRecord, gv, placing, sale, till } = this;
    // To confirm the order would print its docket once more.
    const comesWithOrder = billRecord.isNewOrder && placing.startsNew && printsDocketsAutomatically(till.shop);
    // Automatic confirmation prints it too, and the guest's number, and moves the order on.
    const confirmsItself = !!gv.autoorderconfirm && sale.allpaid;
    if (billRecord.isNewOrder) await this.placeorder(true, comesWithOrder && !confirmsItself);
    // As it is billed: its lines may be those of several orders.
    if (!billRecord.isNewOrder && !comesWithOrder)
      till.printfunc.printforkitchen(till.printer_setting, { ...sale.docket, orderkey: undefined });
  }

  /** "Done & Back" */
  async backOnlyButton() {
    if (this.billRecord.state !== 'paid') return this.completeByItself(false);
    if (!this.sale.onCheckout) await this.sale.leave();
  }

  /** In a shop that stores a bill as soon as it is paid, and for "Done & Back" when that has not happened. */
  completeByItself(stays: boolean) {
    if (this.billRecord.isNewOrder || this.isFromEntry) return this.placeorder(stays);
    const { POSTYPE, POS_options } = this.till;
    return this.done(POSTYPE !== 'prepay' && !!(POS_options.doneAndProcessdone || POS_options.finaliseCheckout), stays);
  }

  /** Runs one way of storing at a time, and leaves the page when it has worked. */
  private async checkOut(stays: boolean, store: () => Promise<boolean>) {
    const { sale, gv } = this;
    if (sale.onCheckout) return;
    if (sale.requirePrice && !this.billRecord.isStored) return sale.requirePriceWarning();
    sale.begin('checkout');
    const goesBack = gv.autoBackWhenAllPaid && sale.allpaid;
    if (goesBack) this.showLoadingOnBack();
    const isStored = await this.billing.writes.take('bill', store).finally(() => this.held.release('completing'));
    // The button stays busy while the page slides away.
    if (isStored && (!stays || goesBack)) await this.sale.leave();
    else sale.end('checkout');
  }

  showLoadingOnBack() {
    whileShown(this.held, 'completing', this.messages.loading('Completing...', { duration: 8000 }));
  }
}
