/*
 * Sends refunds to the payment server, a terminal or Tyro, and calls the given `book` once the
 * money is known to have gone back. `refundFunc` awaits `areSettled` first, then picks one of the
 * three ways. A refund keeps one key from request to booking, which stops it from being noted
 * twice. Online and terminal requests without an answer wait in two maps that live only as long as
 * this instance, while the Tyro way keeps its open refund in `OpenPurchases`.
 */
import { inject, Injector } from '@angular/core';
import { TyroService } from '#ordering/cart/eftpos';
import { environment, HttpError } from '#platform';
import { moneyText, type PaidEntry, type PayResponse, randomKey, referenceOf, type RefundRecord } from '#records';
import { unsureKey, unsureRefundsOf } from '#records/tenders';
import {
  type Balance,
  formatADYReversalResponseData,
  outcomeOf,
  reasonOf,
  type RefundRequest,
  type TerminalRequest,
} from '#records/terminal';
import { askOnce } from '#ui';
import { OpenPurchases, purchaseFor } from '../../paycard/open-purchases';
import { onlineRefundRequest, reversalRequest } from '../../terminal/messages';
import { PaymentServer } from '../../terminal/payment-server';
import { TerminalProgress, tellStatusUnknown, tellTransactionFailed } from '../../terminal/progress';
import { runOnTyro } from '../../terminal/tyro';
import type { Slips } from '../slips';
import { PayPart } from '../pay-part';

/** Books an approved refund, and gives the place of its sub-bill. */
type Book = (record: RefundRecord, amount?: number) => Promise<number>;

const INDICATOR = { duration: 120_000 };
const REFUNDED = '[REFUNDED]';

/** Refunds that a terminal or the payment server must approve. An answer is booked however late it comes. */
export class RefundWays extends PayPart {
  /**
   * Kept so that `TyroService` is fetched only when a Tyro refund is made.
   */
  private readonly injector = inject(Injector);
  private readonly paymentServer = inject(PaymentServer);
  private readonly openPurchases = inject(OpenPurchases);

  /** Refunds that got no answer, to be sent again as they were. */
  private readonly onlineRefunds = new Map<string, RefundRequest>();
  private readonly reversals = new Map<string, TerminalRequest>();

  constructor(private readonly slips: Slips) {
    super();
  }

  /**
   * The sale's own account goes first, then the one in `EFTPOSDATA`, then the shop's. Read anew
   * for each new request, but a repeated request keeps the values it was built with.
   */
  private get balance(): Balance {
    const { EFTPOSDATA } = this.gv;
    const { EFTPOS } = this.till.shop;
    return {
      account: this.sale.balanceAccountID || EFTPOSDATA.detail?.balanceAccID || EFTPOS?.detail?.balanceAccID,
      refundBlock: EFTPOSDATA.refundBlock || EFTPOS?.refundBlock,
    };
  }

  async refundOnline(entry: PaidEntry, amount: number, book: (refundKey: string) => Promise<unknown>) {
    const { messages, onlineRefunds } = this;
    const payment = entry.payResponse?.transactionReference;
    if (!payment) return tellTransactionFailed(messages, 'Failed refund - No pay reference found');

    // A second try after a lost answer is the same request, or it would be a second refund.
    const name = [payment, entry.refunded, amount].join();
    // The sum refunded so far is part of the name. With 10 refunded, a refund of 20 on payment P
    // is "P,10,20"; once booked, the next 20 is "P,30,20" and so a new request. An unbooked one
    // finds its old request again.
    const request = onlineRefunds.get(name) ?? onlineRefundRequest(environment.payments.merchantAccount, amount, this.balance);
    onlineRefunds.set(name, request);
    const progress = new TerminalProgress(messages, INDICATOR);
    try {
      await this.paymentServer.refund(this.sale.docket.detail.shopkey, payment, request);
    } catch (error) {
      console.warn('An online refund failed.', error);
      // Only a status below 500 counts as a clear no. After a server error or a lost connection
      // the refund may have been made, so staff are told that it is not confirmed.
      const isRefused = error instanceof HttpError && error.status < 500;
      if (isRefused) return tellTransactionFailed(messages, `Failed refund - ${error.message}`);
      const advice = 'The customer may have the money. Please tap "Refund" again: what has gone back is then on the bill.';
      return tellTransactionFailed(messages, advice, 'Refund not confirmed');
    } finally {
      progress.end();
    }
    // `delete` is true only for the first caller, so two answers to the same request lead to one
    // booking.
    if (onlineRefunds.delete(name)) await book(request.reference);
  }

  async reverseOnTerminal(paid: PayResponse, amount: number, book: Book) {
    const { paymentServer, messages, slips, reversals } = this;
    const progress = new TerminalProgress(messages, INDICATOR);
    // Named like an online refund, by payment, earlier refunds and amount, so a second try finds
    // the first request.
    const name = [referenceOf({ payResponse: paid }), paid.refundAmount, amount].join();
    const earlier = reversals.get(name);
    const request = earlier ?? reversalRequest(paymentServer.terminal, paid, amount, this.balance, new Date());
    reversals.set(name, request);
    const answer = await paymentServer.send(this.sale.docket.detail.shopkey, request);
    // What the terminal itself has lost gets no answer at the second try either. Staff have looked there by then.
    if (answer || earlier) reversals.delete(name);
    progress.end();

    const outcome = outcomeOf(answer);
    const record = outcome && formatADYReversalResponseData(outcome, amount, paid);
    if (record?.result === 'APPROVED') {
      // A repeated request still carries the same `ServiceID`, so the booking recognises a refund
      // it already has.
      const at = await book({ ...record, refundKey: request.SaleToPOIRequest.MessageHeader.ServiceID });
      slips.printbill(REFUNDED, undefined, at);
      // The second slip is the merchant's copy. Both use the place that `book` returned, as the
      // payment may sit in another sub-bill than the selected one.
      if (this.gv.adsetting.refundMerchantCopy) slips.printbill(REFUNDED, undefined, at);
    } else if (outcome && record?.result) {
      tellTransactionFailed(messages, reasonOf(outcome));
      this.printFailure(reasonOf(outcome), record);
    } else if (!answer) tellStatusUnknown(messages);
    else {
      if (record) paymentServer.logMissingResult({ payResponse: record });
      tellTransactionFailed(messages, 'Unknown Error Occured.');
    }
  }

  async refundOnTyro(refundOf: string | undefined, amount: number, book: Book) {
    const { gv, messages, slips, openPurchases } = this;
    const { iclient } = this.injector.get(TyroService);
    // The id made here is also the refund key at booking.
    const refund = { ...purchaseFor(this, randomKey(), { amount, surchargeAmount: 0 }), onTyro: true, refundOf };
    const forget = () => openPurchases.forget(({ id }) => id === refund.id);
    // Both steps finish before the terminal is started. If either throws, no money has moved and
    // `refundFunc` shows the error.
    await openPurchases.ask(refund);
    await openPurchases.note(refund);
    // Cancelling only asks the terminal to stop. What counts is still the result that `runOnTyro`
    // returns, which may be an approval.
    const progress = new TerminalProgress(messages, INDICATOR, async () => {
      const question = {
        header: 'Cancel Transaction',
        message: 'Are you sure for cancel for current transaction?',
        cancel: 'No',
        ok: 'Cancel it',
      };
      if (await askOnce(this.held, 'cancel refund', () => messages.confirm(question))) iclient.cancelCurrentTransaction();
    });
    const { response, merchantReceipt, merchantReceiptPrinted } = await runOnTyro(
      amount,
      (request, callbacks) => iclient.initiateRefund(request, callbacks),
      { gv, messages, progress, printForSignature: text => slips.printbill(REFUNDED, text) },
    );
    // The transaction is over, so the question about cancelling it has no more use.
    this.held.release('cancel refund');

    const { result } = response;
    if (result === 'APPROVED') {
      // The spread comes after `transactionAmount`, so an amount in the response wins over the one
      // asked for. `refundKey` comes last and cannot be replaced.
      const at = await book({ transactionAmount: amount, ...response, refundKey: refund.id });
      // Only after `book` has finished: if booking throws, the open refund is not forgotten.
      void forget();
      // Skipped when the merchant's receipt was already printed during the transaction.
      if (gv.tyrosetting.merchantCopy && !merchantReceiptPrinted) slips.printbill(REFUNDED, merchantReceipt, at);
      return slips.printbill(REFUNDED, undefined, at);
    }
    void forget();
    // Called failed, it would be made again: the guest may have the money.
    if (result === 'UNKNOWN') tellStatusUnknown(messages);
    else {
      // Only for a definite result, never for `UNKNOWN`.
      openPurchases.answered(refund);
      tellTransactionFailed(messages, result || 'UNKNOWN ERROR');
    }
    const label = result === 'NOT STARTED' ? '# Transaction failed #' : result && `### ${result} ###`;
    if (gv.tyrosetting.merchantCopy) slips.printbill(label, merchantReceipt ?? `\nNO MERCHANT COPY\n\nREASON - ${result}`);
    this.printFailure(label, response);
  }

  /** Asks about refunds that got no answer, as another would give the money back again. False when there is none to be made now. */
  async areSettled(entry: PaidEntry, book: Book) {
    // A "No" moves on to the next unsure refund, and a dismissed question stops the new one, since
    // nothing is settled.
    for (const unsure of unsureRefundsOf(entry)) {
      const given = Number(unsure.transactionAmount);
      const message = `A refund of ${moneyText(given)} got no answer earlier. Please check the terminal: was it approved?`;
      const question = { header: 'Status not received from eftPOS', message, buttons: ['No', 'Yes'] as const, backdropDismiss: false };
      const answer = await askOnce(this.held, 'unsure refund', () => this.messages.alert(question));
      // It stays on the bill for the owner: whoever gave the money to his own card would say so.
      if (answer === 'No') continue;
      // Cuts off the marker that `unsureKey` puts in front, so the refund is booked under its
      // plain key. `given` must be passed, because `book` would otherwise take the amount now
      // wanted: with 10 unsure and 25 wanted, 10 is booked. The new refund then stops, as its
      // amount was chosen before those 10 counted.
      if (answer) await book({ ...unsure, result: 'APPROVED', refundKey: unsure.refundKey!.slice(unsureKey().length) }, given);
      return false;
    }
    return true;
  }

  /**
   * Prints two things, a notice to look at the EFTPOS message and the customer's slip. Without a
   * customer receipt the slip gives the result as the reason.
   */
  private printFailure(label: string | undefined, { result, customerReceipt }: RefundRecord) {
    const { printfunc, printer_setting } = this.till;
    printfunc.printMessageOnReceipt(printer_setting, result, 'Please check the EFTPOS message.\n\n', this.gv.receiptPrintSelected);
    this.slips.printbill(label, customerReceipt ?? `\nNO CUSTOMER COPY\n\nREASON - ${result}`);
  }
}
