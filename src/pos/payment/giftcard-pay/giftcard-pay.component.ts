import { Component } from '@angular/core';
import { AMOUNT_ERROR, type BarcodeRefusal, GiftcardService } from '#rewards/giftcards';
import { Database, type Doc } from '#platform';
import { amountText, type GiftCard, type PaidEntry, roundToCent, type SubBill, sumOf, typedAmount } from '#records';
import { groupedNumber, validityTexts } from '#records/giftcards';
import { BarcodeScanService, ScanChoiceComponent } from '#rewards/scanning';
import { Dialogs, type Inputs, Messages, tellFailure } from '#ui';
import { UiModule } from '#ui/controls';
import { NO_AMOUNT, notActive, scanFailed } from './refusals';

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
  imports: [UiModule, ScanChoiceComponent],
  templateUrl: './giftcard-pay.component.html',
  styleUrl: './giftcard-pay.component.scss',
})
export class GiftcardPayComponent {
  declare readonly opensWith: Inputs<GiftcardPayComponent, 'total' | 'paid' | 'splitbill' | 'refundGiftcardArr'>;
  declare readonly closesWith: GiftcardChoice;

  /** Of the selected sub-bill. */
  total = 0;
  paid = 0;
  splitbill: SubBill[] = [];
  refundGiftcardArr: PaidEntry[] = [];

  isTypeIn = false;
  isChecking = false;
  code = '';
  cvv = '';

  /** The card that was accepted. */
  card?: Doc<GiftCard>;
  issuedDate = '';
  expiredDate = '';
  /** What the card can still pay of this bill. */
  amount = 0;
  paidPrice = '';

  constructor(
    private readonly db: Database,
    private readonly scanService: BarcodeScanService,
    private readonly giftcardService: GiftcardService,
    private readonly messages: Messages,
    private readonly dialogs: Dialogs,
  ) {}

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
    const scanned = await this.scanService.scanCode().catch(() => undefined);
    if (scanned?.type === 'Gift Card') await this.check(scanned.barcode.number, scanned.barcode.cvv);
    else if (!scanned?.cancelled) void this.messages.alert(scanFailed(scanned ? 'BARCODE_TYPE_ERROR' : 'BARCODE_FORMAT_ERROR'));
  }

  setTypeInState() {
    this.isTypeIn = true;
  }

  goBack() {
    this.isTypeIn = false;
  }

  sanitizeBarcode() {
    this.code = groupedNumber(this.code);
  }

  async verifyBarcode() {
    this.sanitizeBarcode();
    if (this.code && this.cvv) await this.check(this.code, this.cvv);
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

  private async check(number: string, cvv: string) {
    if (this.isChecking) return;
    if (this.db.offline) return tellFailure(this.messages, 'The gift card could not be checked.', { code: 'unavailable' });
    this.isChecking = true;
    try {
      this.accept((await this.giftcardService.validBarcode(number, cvv)).doc);
    } catch (refusal) {
      void this.messages.alert(scanFailed((refusal as BarcodeRefusal).error));
    } finally {
      this.isChecking = false;
    }
  }

  private accept(card: Doc<GiftCard>) {
    if (!card.data.isActivated) return void this.messages.alert(notActive(card.data));
    const amount = this.availableOn(card);
    if (amount <= 0) return void this.messages.alert(NO_AMOUNT);

    [this.issuedDate, this.expiredDate] = validityTexts(card.data.activatedAt, 'short');
    Object.assign(this, { card, amount, isTypeIn: false });
    this.paidPrice = amountText(this.most);
  }

  /** The stored balance, less what this bill is yet to take from it, plus what it is yet to give back. */
  private availableOn({ id, data }: Doc<GiftCard>) {
    const ofCard = (entries: PaidEntry[], status: string) =>
      sumOf(entries, entry =>
        entry.type === 'GiftCard' && entry.id === id && entry.status === status && !entry.refund ? entry.received : 0,
      );
    const onBill = this.splitbill.flatMap(bill => bill.paid ?? []);
    return roundToCent((Number(data.amount) || 0) - ofCard(onBill, 'unpaid') + ofCard(this.refundGiftcardArr, 'paid'));
  }
}
