import { Component, type DoCheck, inject, type OnDestroy, type OnInit } from '@angular/core';
import { calculator, card, checkmark, checkmarkCircle, ellipseOutline } from 'ionicons/icons';
import { deviceKeys, GlobalVarService } from '#app';
import { TyroService } from '#ordering/cart/eftpos';
import { DeviceStorage, Held, unlessSilent } from '#platform';
import { amountText, randomKey, roundToCent, typedAmount } from '#records';
import { dueOn } from '#records/bills';
import type { Charge, TakenCharge } from '#records/tenders';
import { formatADYPayResponseData, isApproved, merchantReceiptOf, outcomeOf, reasonOf } from '#records/terminal';
import { askOnce, Dialogs, type Inputs, Messages, rich, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import type { CardTaking } from '../payatshop/tenders/card-taking';
import { purchaseRequest } from '../terminal/messages';
import { PaymentServer } from '../terminal/payment-server';
import { TerminalProgress, tellStatusUnknown, tellTransactionFailed } from '../terminal/progress';
import { runOnTyro } from '../terminal/tyro';
import { chargeFor, MOST_AMOUNT, nextRoundAmount, withTerminalsExtras } from './charge';
import { type OpenPurchase, OpenPurchases, purchaseFor } from './open-purchases';

useIcons({ calculator, card, checkmark, checkmarkCircle, ellipseOutline });

const OVERLAY = { duration: 200_000, backdropDismiss: true };
/** How long a purchase that was called off may take to end, before staff are sent to look at the terminal. */
export const ABORT_PATIENCE_MS = 30_000;

/** Takes one card payment: by hand, on a Tyro terminal, or on a terminal of the payment platform. */
@Component({
  selector: 'app-paycard',
  imports: [UiModule],
  templateUrl: './paycard.page.html',
  styleUrl: './paycard.page.scss',
})
export class PaycardPage implements OnInit, DoCheck, OnDestroy {
  declare readonly opensWith: Inputs<PaycardPage, 'p' | 'setamount', 'cardSurcharge'>;
  declare readonly closesWith: TakenCharge;

  readonly gv = inject(GlobalVarService);
  private readonly storage = inject(DeviceStorage);
  private readonly eftPOSfunc = inject(TyroService);
  private readonly server = inject(PaymentServer);
  private readonly purchases = inject(OpenPurchases);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);

  p!: CardTaking;
  /** What is due. */
  setamount!: number;
  /** The card fee, in percent. */
  cardSurcharge?: number | null;

  /** The amount field. */
  typed = '';
  /** Empty while no terminal is at work. */
  statusEftPosPayment = '';
  readonly tipRates = [5, 10, 15, 20];

  /** Set by a tap on the fee, until the amount changes. */
  private feeChoice?: boolean;
  /** The purchase that staff are waiting for. */
  private running?: { progress: TerminalProgress; cancel(): void };
  private isClosed = false;
  private readonly held = new Held();

  /** 0 while the field holds no amount. */
  get payamount() {
    return typedAmount(this.typed) ?? 0;
  }

  get sums() {
    return chargeFor(this.payamount, this.setamount, this.cardSurcharge, this.feeChoice);
  }

  get roundAmount() {
    return nextRoundAmount(this.payamount);
  }

  private get asksTerminal() {
    const { eftPOS, manualEFTPOS } = this.gv;
    return !!eftPOS && !manualEFTPOS;
  }

  ngOnInit() {
    this.inputReset();
    void this.followBill();
  }

  /** Until a terminal is asked. Where none is, staff charge elsewhere what they see here, so bill and sum stand still until the dialog closes. */
  private async followBill() {
    const { sale, grouping } = this.p;
    if (this.asksTerminal) return sale.end('card');
    await unlessSilent(grouping.upToDate());
    if (sale.cardPayClicked && !this.asksTerminal) sale.begin('card');
  }

  /** While staff look at the sum, a dish may be cancelled, or another till may take a part of it. A smaller part that they have typed stays. */
  ngDoCheck() {
    const { sale } = this.p;
    const before = this.setamount;
    const due = dueOn(sale.bill);
    if (due === before || this.running || this.isClosed) return;
    this.setamount = due;
    if (this.payamount >= Math.min(before, due)) this.amountChanged(amountText(Math.max(due, 0)));
  }

  ngOnDestroy() {
    this.isClosed = true;
    this.running?.progress.end();
    this.running?.cancel();
    this.held.releaseAll();
  }

  /** Gives what the field is to show. */
  amountChanged(text: string) {
    const cut = text.replace(/^(\d*\.\d\d)\d+$/, '$1');
    this.feeChoice = undefined;
    return (this.typed = Number(cut) > MOST_AMOUNT ? String(MOST_AMOUNT) : cut);
  }

  /** Empties the field, before the first key can be typed. */
  inputFocus() {
    return this.amountChanged('');
  }

  inputReset() {
    if (!this.typed.trim()) this.amountChanged(amountText(Math.max(this.setamount, 0)));
  }

  toggleCardfee() {
    const { coversFee, cardFeeIncluded } = this.sums;
    if (coversFee) this.feeChoice = !cardFeeIncluded;
  }

  autoAddl_amount() {
    this.amountChanged(amountText(this.roundAmount));
  }

  autoAddl(percent: number) {
    this.amountChanged(amountText(roundToCent(this.payamount * (1 + percent / 100))));
  }

  async pay() {
    if (this.statusEftPosPayment || this.isClosed) return;
    if (!this.payamount) return void this.messages.toast('The amount should be a number.');
    const { charge } = this.sums;
    const { eftPOS } = this.gv;
    if (!this.asksTerminal) {
      if (!eftPOS || (await this.confirmManual())) this.paid({ ...charge, payResponse: null });
    } else if (await this.isStillDue(charge)) await (eftPOS === 'servora' ? this.purchaseAd(charge) : this.purchaseTy(charge));
  }

  /** News of the bill may be on its way. The dialog then shows another sum, and staff tap again. */
  private async isStillDue({ amount }: Charge) {
    this.statusEftPosPayment = 'processing';
    await unlessSilent(this.p.grouping.upToDate());
    this.statusEftPosPayment = '';
    this.ngDoCheck();
    return !this.isClosed && this.sums.charge.amount === amount;
  }

  async toggleManualEFTPOS() {
    const buttons = [
      { text: 'Pay with EFTPOS Terminal', value: false },
      { text: 'Pay Manual (One-time)', value: true },
    ];
    const manual = await askOnce(this.held, 'options', () => this.messages.sheet({ header: 'Payment Options', buttons }));
    if (manual === undefined) return;
    this.gv.manualEFTPOS = this.p.set1timePaymanual = manual;
    this.storage.save(deviceKeys.manualEFTPOS, false);
    await this.followBill();
  }

  /** While a terminal is at work, the card may still be charged: then it only asks the terminal to stop. */
  close() {
    if (this.running) this.running.cancel();
    else void this.dialogs.close(this);
  }

  private confirmManual() {
    const message = rich`<b>Manual card pay</b> has been selected <br/>even though eftPOS is set up.<br/>Do you want to proceed?`;
    return askOnce(this.held, 'manual', () =>
      this.messages.confirm({ header: 'Manual Card Pay', message, cssClass: 'red', ok: 'Proceed' }),
    );
  }

  private async purchaseTy(charge: Charge) {
    const { gv, messages, p } = this;
    const { iclient } = this.eftPOSfunc;
    const purchase = { ...purchaseFor(this.p, randomKey(), charge), onTyro: true };
    const running = this.begin(() => iclient.cancelCurrentTransaction());
    this.purchases.ask(purchase).catch(error => console.warn('Only this till knows of the purchase.', error));
    await this.purchases.note(purchase);
    const { response, ...receipt } = await runOnTyro(
      charge.amount,
      (request, callbacks) => iclient.initiatePurchase({ ...request, cashout: '0', enableSurcharge: true }, callbacks),
      {
        gv,
        messages,
        progress: running.progress,
        printForSignature: text => p.slips.printbill(undefined, text),
        showStatus: status => (this.statusEftPosPayment = status),
      },
    );
    const lastStatus = this.statusEftPosPayment;
    this.end(running);

    const { result, customerReceipt } = response;
    if (result === 'APPROVED')
      return this.approved(purchase, {
        ...withTerminalsExtras(charge, response),
        payResponse: { ...response, eftPOSType: 'tyro' },
        askedAs: purchase.id,
        ...receipt,
      });
    void this.purchases.forget(({ id }) => id === purchase.id);
    if (result === 'UNKNOWN') return tellStatusUnknown(messages);
    this.purchases.answered(purchase);
    if (result === 'NOT STARTED' && lastStatus !== 'processing') messages.toast(lastStatus);
    if (result === 'NOT STARTED') return;
    const header = result ? `### ${result} ###` : undefined;
    if (gv.tyrosetting.merchantCopy && receipt.merchantReceipt) p.slips.printbill(header, receipt.merchantReceipt);
    if (gv.tyrosetting.integratedReceipt && customerReceipt) p.slips.printbill(header, customerReceipt);
  }

  private async purchaseAd(charge: Charge) {
    const { gv, server, messages } = this;
    const { docket, billKey: billkey, bill } = this.p.sale;
    const { orderkey, detail } = docket;
    const { shopkey } = detail;
    const printsReceipt = gv.EFTPOSDATA.detail?.printCustomerReceiptOnPOS;
    const sale = { amount: charge.amount, shopkey, orderkey, billkey, printsReceipt, device: gv };
    const request = purchaseRequest(server.terminal, sale, new Date());
    const purchase = purchaseFor(this.p, request.SaleToPOIRequest.MessageHeader.ServiceID, charge);

    const running = this.begin(() => {
      server.abort(shopkey, request);
      this.statusEftPosPayment = 'Cancelling...';
      if (!this.held.has('abort')) this.held.after('abort', ABORT_PATIENCE_MS, () => this.end(running) && tellStatusUnknown(messages));
    });
    await this.purchases.note(purchase);
    const { overamount, surchargeAmount } = charge;
    const answer = await server.send(shopkey, request, { orders: purchase.orderkeys, part: bill.key, overamount, surchargeAmount });
    const isAwaited = this.end(running) && !this.isClosed;

    const outcome = outcomeOf(answer);
    if (outcome && isApproved(outcome)) {
      const payResponse = formatADYPayResponseData(outcome, { amount: charge.amount, reference: orderkey ?? purchase.billKey });
      return this.approved(purchase, { ...charge, payResponse, merchantReceipt: merchantReceiptOf(outcome) });
    }
    if (answer) void this.purchases.forget(({ id }) => id === purchase.id);
    else server.abort(shopkey, request);
    if (answer && !outcome?.Response?.Result) server.logMissingResult({ payResponseAd: answer });
    if (!isAwaited) return;
    if (!outcome?.Response?.Result) return tellStatusUnknown(messages);
    const reason = reasonOf(outcome);
    tellTransactionFailed(messages, reason && `[${reason.replace(/ |$/, '] ')}`.trim().toUpperCase());
  }

  private begin(cancel: () => void) {
    this.statusEftPosPayment = 'processing';
    this.p.sale.begin('card');
    return (this.running = { progress: new TerminalProgress(this.messages, OVERLAY, cancel), cancel });
  }

  /** False when staff had stopped waiting for it. */
  private end(running: PaycardPage['running']) {
    if (this.running !== running) return false;
    running?.progress.end();
    this.running = undefined;
    this.statusEftPosPayment = '';
    this.held.release('abort');
    this.p.sale.end('card');
    return true;
  }

  /** An approval counts whenever it comes. When this page has gone by then, it goes straight onto the bill. */
  private async approved(purchase: OpenPurchase, payment: TakenCharge) {
    const noted = this.purchases.note({ ...purchase, payment });
    if (this.isClosed) await this.p.takeLatePayment(payment, purchase.at);
    else this.paid(payment);
    await noted;
  }

  /** The bill stays as it is until the payment is on it. */
  private paid(payment: TakenCharge) {
    this.isClosed = true;
    this.p.sale.begin('card');
    void this.dialogs.close(this, payment);
  }
}
