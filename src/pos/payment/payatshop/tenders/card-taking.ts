import { inject } from '@angular/core';
import { moneyText, referenceOf } from '#records';
import { dueOn } from '#records/bills';
import { type TakenCharge, withCard } from '#records/tenders';
import { formatADYPayResponseData, isApproved, outcomeOf } from '#records/terminal';
import { tyrosettingModal } from '#settings';
import { askOnce, modal } from '#ui';
import { type OpenPurchase, OpenPurchases } from '../../paycard/open-purchases';
import { PaymentServer } from '../../terminal/payment-server';
import type { Billing } from '../billing';
import type { Grouping } from '../grouping';
import { PayPart } from '../pay-part';
import type { Slips } from '../slips';
import { paymentsBy } from './prepaid-charging';
import type { Refunding } from './refunding';

export const paycardModal = modal(() => import('../../paycard/paycard.page').then(m => m.PaycardPage), {
  id: 'paycard',
  cssClass: 'cardpay_modal',
  backdropDismiss: false,
});

/** What the functions know is told sooner than this; after it, the terminal itself has not answered. */
const STILL_OPEN_MS = 1500;

/** Puts card payments on the bill, also those whose approval came late. */
export class CardTaking extends PayPart {
  private readonly paymentServer = inject(PaymentServer);
  private readonly openPurchases = inject(OpenPurchases);

  /** Staff have switched the terminal off for this bill. */
  set1timePaymanual = false;

  constructor(
    readonly slips: Slips,
    readonly grouping: Grouping,
    private readonly billing: Billing,
    private readonly refunding: Refunding,
  ) {
    super();
  }

  async showCardmodal() {
    const { sale } = this;
    if (sale.cardPayClicked) return;
    const { cardSurcharge } = this.till.POS_options;
    sale.cardPayClicked = true;
    const inputs = { p: this, setamount: dueOn(sale.bill), cardSurcharge };
    const { data } = await this.dialogs.open(this.held, paycardModal, inputs, cardSurcharge ? { cssClass: 'cardpay_modal height2' } : {});
    sale.cardPayClicked = false;
    sale.end('card');
    if (data) await this.cardpay(data);
    // The terminal may have approved what the dialog never heard of.
    else if (!sale.hasLeft) void this.recoverCardPayments();
  }

  openEftPOSSetting() {
    return this.dialogs.open(this.held, tyrosettingModal, { modalDisplay: true });
  }

  /** On the sub-bill at `sought`, counted from 0. What a terminal has approved is saved at once: nothing else knows of it. */
  async cardpay(payment: TakenCharge, sought = this.sale.splitselected - 1) {
    const { sale } = this;
    const at = Math.min(sought, sale.splitbill.length - 1);
    const { payResponse, merchantReceipt, merchantReceiptPrinted } = payment;
    // A late approval can come both as the purchase's own answer and through the search for lost ones.
    if (payResponse?.transactionId && this.isOnBill(payResponse.transactionId)) return;
    this.payments.take(withCard(sale.splitbill[at], payment, this.till.POS_options.cardSurcharge), at);
    if (!payResponse) return;

    const { merchantCopy } = payResponse.eftPOSType === 'servora' ? this.gv.adsetting : this.gv.tyrosetting;
    if (merchantCopy && merchantReceipt && !merchantReceiptPrinted) this.slips.printbill(undefined, merchantReceipt, at);
    // The server may have refused it. The next checkout then finds it.
    const [isSaved] = await Promise.all([this.billing.followPayments(), this.payments.written]);
    if (!isSaved || !this.isOnBill(referenceOf(payment))) return;
    if (payment.askedAs) this.openPurchases.answered({ id: payment.askedAs, shopkey: sale.docket.detail.shopkey });
    await this.forget(payment);
  }

  private isOnBill(reference: string | undefined) {
    return paymentsBy(this.sale.splitbill, 'Card').some(entry => referenceOf(entry) === reference);
  }

  /** The terminal has approved after staff had stopped waiting. */
  async takeLatePayment(payment: TakenCharge, at: number) {
    const { orderno } = this.sale.docket.orderinfo;
    const message = `The terminal has approved a card payment of ${moneyText(payment.amount)} for #${orderno}.`;
    void this.messages.alert({ header: 'Card payment approved', message, backdropDismiss: false });
    // Once the page is left its bill is out of date. The device's note brings the payment to the next checkout.
    if (!this.sale.hasLeft) await this.cardpay(payment, at);
  }

  /**
   * Brings back this docket's terminal payments whose approval never reached a bill, because the till went down or lost its line. `loading`
   * brings what was paid earlier.
   */
  async recoverCardPayments(loading?: Promise<void>) {
    const { sale, openPurchases } = this;
    // Listed at once: a purchase that begins while the bill is loading is not lost.
    const [purchases] = await Promise.all([openPurchases.list(), loading]);
    const { shopkey } = sale.docket.detail;
    for (const purchase of purchases) {
      if (purchase.shopkey !== shopkey || !(this.isFor(purchase) || (await this.mayBeFor(purchase)))) continue;
      const payment = purchase.payment ?? (await (purchase.onTyro ? this.sendToTerminal(purchase) : this.answerTo(purchase)));
      if (sale.hasLeft || payment === 'unknown') continue;
      if (payment) await openPurchases.note({ ...purchase, payment });
      if (payment && !(await this.isKnown(payment, purchase))) {
        const doubt = this.doubtAbout(purchase);
        const belongs = !doubt || (await this.askWhose(payment, doubt));
        if (!belongs) continue;
        if (!this.isOnBill(referenceOf(payment))) await this.cardpay(payment, purchase.at);
        this.till.presentToast(`The card payment of ${moneyText(payment.amount)} was approved, and is on the bill.`, 5000);
        continue;
      }
      if (payment) openPurchases.answered(purchase);
      await openPurchases.forget(({ id }) => id === purchase.id);
    }
    await this.refunding.recoverRefunds();
  }

  private isFor({ orderkeys }: OpenPurchase) {
    return this.money.orders.some(orderkey => orderkeys.includes(orderkey));
  }

  /** The till went down before the order was placed, and staff have entered it again. */
  private async mayBeFor({ orderkeys, isPaidFirst }: OpenPurchase) {
    return isPaidFirst && this.billRecord.isNewOrder && !(await this.currentOrders(orderkeys)).some(Boolean);
  }

  /** Here, or on another bill since. */
  private async isKnown(payment: TakenCharge, purchase: OpenPurchase) {
    const reference = referenceOf(payment);
    return this.isOnBill(reference) || (this.isFor(purchase) && !!(await this.payments.stored(reference)));
  }

  /** Staff may have entered the order again, or have recorded the card by hand. */
  private doubtAbout(purchase: OpenPurchase) {
    const { splitbill, allpaid } = this.sale;
    if (!this.isFor(purchase)) return 'its order was never placed. Is it for this order?';
    return (
      (allpaid || splitbill[purchase.at]?.paydone) &&
      'this bill has been paid without it. Did the guest pay twice? "Yes" puts it on the bill.'
    );
  }

  private async sendToTerminal({ id, charge, refundOf }: OpenPurchase) {
    const [doing, again] = refundOf ? ['giving back', 'refund'] : ['taking', 'charge'];
    const message = `This till stopped while the terminal was ${doing} ${moneyText(charge.amount)}. Please check there whether it was approved before you ${again} again.`;
    await askOnce(this.held, `open purchase ${id}`, () =>
      this.messages.alert({ header: 'Status not received from eftPOS', message, backdropDismiss: false }),
    );
    return undefined;
  }

  private async answerTo({ shopkey, id, charge, orderkeys, billKey }: OpenPurchase) {
    const { held, till } = this;
    const warning = `A card payment of ${moneyText(charge.amount)} may still be open on the terminal. Please check it before you charge again.`;
    held.after(`open purchase ${id}`, STILL_OPEN_MS, () => till.presentToast(warning, 10_000));
    try {
      const outcome = outcomeOf(await this.paymentServer.answerTo(shopkey, id));
      const asked = { amount: charge.amount, reference: orderkeys.join() || billKey };
      return outcome && isApproved(outcome) ? { ...charge, payResponse: formatADYPayResponseData(outcome, asked) } : undefined;
    } catch {
      till.presentToast(warning, 10_000);
      return 'unknown';
    } finally {
      held.release(`open purchase ${id}`);
    }
  }

  private async askWhose(payment: TakenCharge, doubt: string) {
    const message = `A card payment of ${moneyText(payment.amount)} was approved on this till, but ${doubt}`;
    const buttons = ['Yes', 'No', 'It has been dealt with'] as const;
    const answer = await askOnce(this.held, 'whose card', () => this.messages.alert({ header: 'Card payment approved', message, buttons }));
    if (answer === 'It has been dealt with') await this.forget(payment);
    return answer === 'Yes';
  }

  private forget(payment: TakenCharge) {
    return this.openPurchases.forget(noted => !!noted.payment && referenceOf(noted.payment) === referenceOf(payment));
  }
}
