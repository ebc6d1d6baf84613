// Refunds that a terminal or the payment server must approve. An answer is booked however late it comes.
import { TyroService } from '#ordering/cart/eftpos';
import { environment } from '#platform';
import { type PaidEntry, type PayResponse, randomKey, type RefundRecord } from '#records';
import { outcomeOf } from '#records/terminal';
import { askOnce } from '#ui';
import { purchaseFor } from '../../paycard/open-purchases';
import { formatADYReversalResponseData, reasonOf } from '../../terminal/answers';
import { type Balance, onlineRefundRequest, reversalRequest } from '../../terminal/messages';
import { TerminalProgress, tellTransactionFailed } from '../../terminal/progress';
import { runOnTyro } from '../../terminal/tyro';
import type { PayatshopPage } from '../payatshop.page';

/** Books an approved refund, and gives the place of its sub-bill. */
type Book = (record: RefundRecord) => Promise<number>;

const INDICATOR = { duration: 120_000 };
const REFUNDED = '[REFUNDED]';

function balanceOf({ balanceAccountID, gv, shop }: PayatshopPage): Balance {
  return {
    account: balanceAccountID || gv.EFTPOSDATA.detail?.balanceAccID || shop.EFTPOS?.detail?.balanceAccID,
    refundBlock: gv.EFTPOSDATA.refundBlock || shop.EFTPOS?.refundBlock,
  };
}

export async function refundOnline(page: PayatshopPage, entry: PaidEntry, amount: number, book: (refundKey: string) => Promise<unknown>) {
  const payment = entry.payResponse?.transactionReference;
  if (!payment) return tellTransactionFailed(page.messages, 'Failed refund - No pay reference found');

  // A second try after a lost answer is the same request, or it would be a second refund.
  const name = [payment, entry.refunded, amount].join();
  const request = page.onlineRefunds.get(name) ?? onlineRefundRequest(environment.payments.merchantAccount, amount, balanceOf(page));
  page.onlineRefunds.set(name, request);
  const progress = new TerminalProgress(page.messages, INDICATOR);
  try {
    await page.paymentServer.refund(page.docket.detail.shopkey, payment, request);
  } catch (error) {
    console.warn('An online refund failed.', error);
    return tellTransactionFailed(page.messages, 'Failed refund - Error occured');
  } finally {
    progress.end();
  }
  if (page.onlineRefunds.delete(name)) await book(request.reference);
}

export async function reverseOnTerminal(page: PayatshopPage, paid: PayResponse, amount: number, book: Book) {
  const { paymentServer, messages, gv } = page;
  const progress = new TerminalProgress(messages, INDICATOR);
  const request = reversalRequest(paymentServer.terminal, paid, amount, balanceOf(page), new Date());
  const answer = await paymentServer.send(page.docket.detail.shopkey, request);
  progress.end();

  const outcome = outcomeOf(answer);
  const record = outcome && formatADYReversalResponseData(outcome, amount, paid);
  if (record?.result === 'APPROVED') {
    const at = await book({ ...record, refundKey: request.SaleToPOIRequest.MessageHeader.ServiceID });
    page.printbill(REFUNDED, undefined, at);
    if (gv.adsetting.refundMerchantCopy) page.printbill(REFUNDED, undefined, at);
  } else if (outcome && record?.result) {
    tellTransactionFailed(messages, reasonOf(outcome));
    printFailure(page, reasonOf(outcome), record);
  } else {
    if (record) paymentServer.logMissingResult({ payResponse: record });
    tellTransactionFailed(messages, 'Unknown Error Occured.');
  }
}

export async function refundOnTyro(page: PayatshopPage, amount: number, book: Book) {
  const { gv, messages } = page;
  const { iclient } = page.injector.get(TyroService);
  const refund = { ...purchaseFor(page, randomKey(), { amount, surchargeAmount: 0 }), onTyro: true, isRefund: true };
  const forget = () => page.openPurchases.forget(({ id }) => id === refund.id);
  await page.openPurchases.note(refund);
  const progress = new TerminalProgress(messages, INDICATOR, async () => {
    const question = {
      header: 'Cancel Transaction',
      message: 'Are you sure for cancel for current transaction?',
      cancel: 'No',
      ok: 'Cancel it',
    };
    if (await askOnce(page.held, 'cancel refund', () => messages.confirm(question))) iclient.cancelCurrentTransaction();
  });
  const { response, merchantReceipt, merchantReceiptPrinted } = await runOnTyro(
    amount,
    (request, callbacks) => iclient.initiateRefund(request, callbacks),
    { gv, messages, progress, printForSignature: text => page.printbill(REFUNDED, text) },
  );
  page.held.release('cancel refund');

  const { result } = response;
  if (result === 'APPROVED') {
    const at = await book({ transactionAmount: amount, ...response });
    void forget();
    if (gv.tyrosetting.merchantCopy && !merchantReceiptPrinted) page.printbill(REFUNDED, merchantReceipt, at);
    return page.printbill(REFUNDED, undefined, at);
  }
  void forget();
  tellTransactionFailed(messages, result || 'UNKNOWN ERROR');
  const label = result === 'NOT STARTED' ? '# Transaction failed #' : result && `### ${result} ###`;
  if (gv.tyrosetting.merchantCopy) page.printbill(label, merchantReceipt ?? `\nNO MERCHANT COPY\n\nREASON - ${result}`);
  printFailure(page, label, response);
}

function printFailure(page: PayatshopPage, label: string | undefined, { result, customerReceipt }: RefundRecord) {
  page.printfunc.printMessageOnReceipt(page.printer_setting, result, 'Please check the EFTPOS message.\n\n', page.gv.receiptPrintSelected);
  page.printbill(label, customerReceipt ?? `\nNO CUSTOMER COPY\n\nREASON - ${result}`);
}
