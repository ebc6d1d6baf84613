import { Component, inject } from '@angular/core';
import type { Doc } from '#platform';
import { amountText, type PaidEntry, roundToCent, type SubBill, sumOf, typedAmount } from '#records';
import { type PresentedCard, validityTexts } from '#records/giftcards';
import { paymentsOf } from '#records/tenders';
import { GiftcardFieldsComponent, CardSearch } from '#rewards/giftcards/find';
import { AMOUNT_ERROR } from '#rewards/giftcards';
import { ScanChoiceComponent } from '#rewards/scanning';
import { Dialogs, type Inputs, Messages } from '#ui';
import { UiModule } from '#ui/controls';
import { FreeTenders } from '../free-tenders';
import { promisedElsewhere } from '../promised';
import { NO_AMOUNT, notActive, ON_UNFINISHED_BILL, UNREADABLE } from './refusals';

/** Amounts are texts, as on the card. */
interface GiftcardChoice {
  docId: string;
  barcodeNumber: string;
  paidPrice: string;
  /** The stored balance, and what will be left. */
  originAmount: string;
  calcPrice: string;
}

/** Finds a gift card and asks how much it is to pay. It is charged only when the bill is stored. */
@Component({
  selector: 'app-giftcard-pay',
  imports: [UiModule, ScanChoiceComponent, GiftcardFieldsComponent],
  templateUrl: './giftcard-pay.component.html',
  styles: `
    @use '../tender-dialog';
  `,
})
export class GiftcardPayComponent {
  declare readonly opensWith: Inputs<GiftcardPayComponent, 'total' | 'paid' | 'splitbill' | 'refundGiftcardArr'>;
  declare readonly closesWith: GiftcardChoice;

  protected readonly search = inject(CardSearch);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);
  private readonly free = inject(FreeTenders);

  /** Of the selected sub-bill. */
  total = 0;
  paid = 0;
  splitbill: SubBill[] = [];
  refundGiftcardArr: PaidEntry[] = [];

  isTypeIn = false;
  code = '';
  cvv = '';

  /** The card that was accepted. */
  card?: Doc<PresentedCard>;
  issuedDate = '';
  expiredDate = '';
  /** What the card can still pay of this bill. */
  amount = 0;
  paidPrice = '';

  get toPay() {
    return typedAmount(this.paidPrice) ?? 0;
  }

  get afterCheckout() {
    return roundToCent(this.amount - this.toPay);
  }

  private get most() {
    return Math.max(Math.min(this.amount, roundToCent(this.total - this.paid)), 0);
  }

  async barcodeScan() {
    this.accept(await this.search.scan(UNREADABLE));
  }

  setTypeInState() {
    this.isTypeIn = true;
  }

  goBack() {
    this.isTypeIn = false;
  }

  async verifyBarcode() {
    this.accept(await this.search.byNumber(this.code, this.cvv));
  }

  /** Gives what the field is to show. */
  validPaidPrice(text: string) {
    const typed = text && text !== '.' ? typedAmount(text) : 0;
    if (typed === undefined) return this.refuseAmount();
    return (this.paidPrice = typed > this.most ? amountText(this.most) : text);
  }

  async confirm() {
    if (!this.card || !this.toPay) return void this.refuseAmount();
    const { barcodeNumber, amount: originAmount = '0' } = this.card.data;
    const amounts = { paidPrice: amountText(this.toPay), originAmount, calcPrice: String(this.afterCheckout) };
    await this.dialogs.close(this, { docId: this.card.id, barcodeNumber, ...amounts });
  }

  dismiss() {
    return this.dialogs.close(this);
  }

  private refuseAmount() {
    void this.messages.alert(AMOUNT_ERROR);
    return (this.paidPrice = '');
  }

  private accept(card?: Doc<PresentedCard>) {
    if (!card) return;
    if (!card.data.isActivated) return void this.messages.alert(notActive(card.data));
    const amount = this.availableOn(card);
    const isPromised = Number(card.data.amount) > 0;
    if (amount <= 0) return void this.messages.alert(isPromised ? { ...NO_AMOUNT, message: ON_UNFINISHED_BILL } : NO_AMOUNT);

    [this.issuedDate, this.expiredDate] = validityTexts(card.data.activatedAt, 'short');
    Object.assign(this, { card, amount, isTypeIn: false });
    this.paidPrice = amountText(this.most);
  }

  /** The stored balance, less what this and other unfinished bills are yet to take from it, plus what this is yet to give back. */
  private availableOn({ id, data }: Doc<PresentedCard>) {
    const ofCard = (entries: PaidEntry[], status: string) =>
      sumOf(entries, entry =>
        entry.type === 'GiftCard' && entry.id === id && entry.status === status && !entry.refund ? entry.received : 0,
      );
    return roundToCent(
      (Number(data.amount) || 0) -
        (data.promised ?? 0) -
        ofCard([...paymentsOf(this.splitbill), ...promisedElsewhere(this.free, this.splitbill)], 'unpaid') +
        ofCard(this.refundGiftcardArr, 'paid'),
    );
  }
}
