import { formatNumber } from '@angular/common';
import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { Database, environment, errorCode, Held } from '#platform';
import { docIn, type PayoutEvent, payoutEventsPath, type Shop, shopPath } from '#records';
import { calcFeeX100, currencyFormat, isEftPos, isPaymentEvent, payTypeIdentifier } from '#records/payouts';
import { Messages } from '#ui';
import { UiModule } from '#ui/controls';
import { convertTimezone, getCardtype } from './wording';

/** One card payment or refund as the payment platform has reported it, with the shop's fee. */
@Component({
  selector: 'app-transaction-detail',
  imports: [UiModule],
  templateUrl: './transaction-detail.page.html',
  styles: 'main { max-width: 750px; margin: auto; } [slot="end"] { max-width: 60%; overflow-wrap: anywhere; text-align: end; }',
})
export class TransactionDetailPage implements OnInit {
  private readonly route = inject(ActivatedRoute);
  private readonly db = inject(Database);
  private readonly messages = inject(Messages);
  private readonly nav = inject(NavController);

  shopDetail: Shop = {};
  txnDetail?: PayoutEvent;
  relatedTransaction: PayoutEvent[] = [];
  isLoading = true;
  hours: 12 | 24 = 12;

  private readonly asked = this.route.snapshot.queryParamMap;
  private readonly shopkey = this.asked.get('shop') ?? '';
  private readonly lowerFeeRateShops = environment.payments.lowerFeeRateShops;
  private readonly held = new Held(inject(DestroyRef));
  protected readonly isPaymentEvent = isPaymentEvent;

  ngOnInit() {
    void this.load();
  }

  async load() {
    const ref = this.asked.get('ref') ?? '';
    if (![ref, this.shopkey].every(id => /^[^/]+$/.test(id))) return this.giveUp();
    this.isLoading = true;
    try {
      const reading = Promise.all([this.db.get(shopPath(this.shopkey)), this.db.get(docIn(payoutEventsPath(this.shopkey), ref))]);
      const [shop, event] = await this.held.latest('event', reading);
      if (!shop || !event?.amount) return this.giveUp();
      [this.shopDetail, this.txnDetail] = [shop, event];
      await this.loadRelatedTransaction(event);
    } catch (error) {
      if (errorCode(error) === 'permission-denied') return this.giveUp();
      console.warn('The transaction was not read in full.', error);
    }
    this.isLoading = false;
  }

  /** A payment's later refunds, or a refund's earlier payment. */
  async loadRelatedTransaction(event: PayoutEvent) {
    const reference = event.additionalData?.merchantOrderReference;
    if (!reference) return;
    const found = await this.db.list({
      collection: payoutEventsPath(this.shopkey),
      where: [['additionalData.merchantOrderReference', '==', reference]],
    });
    const isRefundOf = (payment: PayoutEvent, other: PayoutEvent) =>
      isPaymentEvent(payment) && !isPaymentEvent(other) && payment.eventDate < other.eventDate;
    this.relatedTransaction = found.map(({ data }) => data).filter(other => isRefundOf(event, other) || isRefundOf(other, event));
  }

  /** The rows below the date. */
  factsOf(event: PayoutEvent): [label: string, value: string][] {
    const { price, fee, gst } = calcFeeX100(event, { ...this.shopDetail, hasLowerRate: this.lowerFeeRateShops.includes(this.shopkey) });
    const money = (dollars: number) => (isPaymentEvent(event) ? this.money(event, dollars) : `${currencyFormat(event.amount.currency)}0`);
    const isManual = payTypeIdentifier(event, this.shopkey) === 'manual';
    return [
      ['Payment Type', isEftPos(event) ? `EFTPOS${isManual ? ' / Manual' : ''}` : 'APP PAY'],
      ['Original Price', money(price)],
      ['Card Fee', money(fee - gst)],
      ['Card Fee GST', money(gst)],
      ['Status', 'Approved'],
      ['Paid out', this.asked.get('isPaidOut') === 'true' ? 'YES' : 'NOT YET'],
      ['ID', event.pspReference],
    ];
  }

  cardOf({ additionalData, paymentMethod }: PayoutEvent): [label: string, value: string][] {
    const isTokenPay = /apple|google/.test(paymentMethod ?? '');
    return [
      ['Issuer Country', additionalData?.issuerCountry ?? ''],
      ['Last 4 Digit', isTokenPay ? 'Encrypted' : `•••${additionalData?.cardSummary ?? ''}`],
      ['Card Type', getCardtype(paymentMethod)],
    ];
  }

  money({ amount }: PayoutEvent, dollars = amount.value / 100) {
    return currencyFormat(amount.currency) + formatNumber(dollars, 'en-US', '1.2-2');
  }

  timeOf({ eventDate }: PayoutEvent) {
    return convertTimezone(eventDate, this.shopDetail, this.hours);
  }

  private giveUp() {
    this.messages.toast('This transaction was not found.');
    void this.nav.navigateBack('/orderrecords/summary');
  }
}
