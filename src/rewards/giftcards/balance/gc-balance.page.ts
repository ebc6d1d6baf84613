/*
 * Looks up a gift card by its typed barcode number and `cvv` and shows its balance, or follows a
 * link that carries a `uuid`. A typed check passes the device's lock-out first and the cloud
 * second, and ends in filled balance fields or in one alert. A followed link ends in a set `uuid`,
 * in the plain form, or in a question whether to try again.
 */
import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { Held } from '#platform';
import type { GiftCard } from '#records';
import { groupedNumber, type StatementLine, validityTexts } from '#records/giftcards';
import { askOnce, Messages } from '#ui';
import { UiModule } from '#ui/controls';
import { dateText } from '#ui/date-text';
import { GiftcardService } from '..';
import { LogAmountComponent } from '../log-amount.component';
import { alertOf, INVALID, LOCKED_OUT, NOT_ACTIVATED } from './alerts';
import { faq } from './faq';
import { LockOut } from './lock-out';
import { ResendFormComponent } from './resend-form.component';

/** The public page of a card's holder. With the `uuid` of an invoice's link it is the buyer's, who has the card sent again. */
@Component({
  selector: 'app-gc-balance',
  imports: [UiModule, LogAmountComponent, ResendFormComponent],
  templateUrl: './gc-balance.page.html',
  styleUrl: './gc-balance.page.scss',
})
export class GcBalancePage implements OnInit {
  /** Set once a card is known to have it. */
  uuid?: string;
  barcodeNumber = '';
  cvv = '';
  isChecking = false;
  /** The card whose balance is shown. */
  giftcard?: GiftCard;
  paidLog: StatementLine[] = [];
  viewPaidLog = false;
  issuedDate = '';
  expiredDate = '';
  /**
   * Each entry is copied, so that opening a question here does not change the shared `faq` list.
   */
  readonly faq = faq.map(entry => ({ ...entry, viewDetail: false }));

  private readonly held = new Held(inject(DestroyRef));
  private readonly route = inject(ActivatedRoute);
  private readonly giftcardService = inject(GiftcardService);
  private readonly lockOut = inject(LockOut);
  private readonly messages = inject(Messages);
  private readonly nav = inject(NavController);

  get showBalance() {
    return !!this.giftcard;
  }

  ngOnInit() {
    // The query is subscribed to, not read once, so a `uuid` that changes while the page stays
    // open is followed too.
    this.held.open('address', () => this.route.queryParamMap.subscribe(query => void this.followLink(query.get('uuid'))));
  }

  sanitizeBarcode() {
    this.barcodeNumber = groupedNumber(this.barcodeNumber);
  }

  async checkBarcode() {
    // The flag is set before the first `await`, so a second tap during a check ends here.
    if (this.isChecking) return;
    this.isChecking = true;
    this.sanitizeBarcode();
    // `finally` frees the form even if the lock-out's storage fails, which `lookUp` does not
    // catch. A shown card gives `undefined`, hence no alert.
    const refusal = await this.lookUp().finally(() => (this.isChecking = false));
    if (refusal) void this.messages.alert(refusal);
  }

  showpaidLogDetail() {
    this.viewPaidLog = !this.viewPaidLog;
  }

  viewDetail(question: { viewDetail: boolean }) {
    question.viewDetail = !question.viewDetail;
  }

  transformDateFormat({ createdDate }: StatementLine) {
    return dateText(createdDate, 'dd. MM. yyyy HH: mm: ss');
  }

  goTermAndCondition() {
    void this.nav.navigateRoot('/gc-term-and-conditions');
  }

  showBalanceForm() {
    this.uuid = undefined;
    void this.nav.navigateRoot('/giftcard');
  }

  private async followLink(uuid: string | null) {
    if (!uuid) return;
    try {
      // An empty answer leads to the plain form. Only a thrown error leads to the question below,
      // and each "Try again" starts over with the same `uuid`.
      if (await this.held.latest('link', this.giftcardService.getGiftcardByUUID(uuid))) this.uuid = uuid;
      else this.showBalanceForm();
    } catch (error) {
      // The page keeps its address, or the buyer would have to find the invoice again.
      if (await askOnce(this.held, 'link again', () => this.messages.confirm({ ...alertOf(error), ok: 'Try again' })))
        await this.followLink(uuid);
    }
  }

  /** Shows the card, or gives the alert that says why not. */
  private async lookUp() {
    const { lockOut, barcodeNumber, cvv } = this;
    // Asked before the cloud is, so a locked device sends no card number at all.
    if (await lockOut.refuses(new Date())) return LOCKED_OUT;
    try {
      // Overlong input is cut before it is sent. With an empty field nothing is sent, and the
      // check counts as a failure below.
      const card = barcodeNumber && cvv ? await this.giftcardService.readStatement(barcodeNumber.slice(0, 100), cvv.slice(0, 20)) : null;
      // A card that is not activated leaves the failure count as it is. The `await` keeps an error
      // from `show` inside this `try`.
      if (card) return card.isActivated ? await this.show(card) : NOT_ACTIVATED;
    } catch (error) {
      return alertOf(error);
    }
    // Reached only when no card was found, so a lost connection is not counted. The twentieth
    // failure still gets `INVALID`; the check after it is refused.
    await lockOut.incrementFailureCount();
    return INVALID;
  }

  private async show(card: GiftCard & { log: StatementLine[] }): Promise<undefined> {
    this.giftcard = card;
    this.paidLog = card.log;
    [this.issuedDate, this.expiredDate] = validityTexts(card.activatedAt);
    // Failures add up only until a card is shown: 19 of them and one success start again from
    // zero.
    await this.lockOut.clearFailureCount();
  }
}
