/*
 * Finds a gift card by scan or by number and cvv, then puts money on it. Both ways of finding end
 * in accept, which copies the card into the fields and marks it as checked; only then does
 * activateGiftCard go ahead. Whether activatedAt is set decides between a top-up and an
 * activation. A failed try leaves the dialog open for another press, and a card that changed
 * meanwhile has to be checked again.
 */
import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { Database, type Doc, Held } from '#platform';
import { type GiftCard, sumOf, toDate } from '#records';
import { stateOf } from '#records/giftcards';
import { Dialogs, type Inputs, Messages, tellFailure } from '#ui';
import { UiModule } from '#ui/controls';
import { GiftcardFieldsComponent, CardSearch } from '../../find';
import { AMOUNT_ERROR, CardChanged, GiftcardService, type Loading } from '../..';
import { ScanChoiceComponent } from '../../../scanning';
import { deactivated } from '../alerts';
import type { ListedCard } from '../listing';
import { activated, CHANGED, toppedUp, UNREADABLE } from './alerts';

const OPENING_MS = 500;

/** Gives an unissued card its first amount, or tops an active one up. */
@Component({
  selector: 'app-giftcard-check',
  imports: [UiModule, ScanChoiceComponent, GiftcardFieldsComponent],
  templateUrl: './giftcard-check.component.html',
  styleUrl: './giftcard-check.component.scss',
})
export class GiftcardCheckComponent implements OnInit {
  /**
   * These two exist for the type checker only, as declare emits no field. The dialog may be opened
   * with a card or without one.
   */
  declare readonly opensWith: Inputs<GiftcardCheckComponent, never, 'giftcard'>;
  declare readonly closesWith: { reload: boolean };

  giftcard?: ListedCard;
  isTypeIn = false;
  isChecked = false;
  detailOpen = false;
  isBusy = false;
  barcodeNumber = '';
  cvv = '';
  docId = '';
  amount = '';
  name = '';
  phoneNumber = '';
  /** Only an active card has these two; it is then topped up. */
  balance?: string;
  activatedAt?: Date;

  /** Kept from the first press on, so that a second one after a lost answer adds nothing twice. */
  private attempt?: Pick<Loading, 'logId' | 'at'>;
  private readonly held = new Held(inject(DestroyRef));
  private readonly db = inject(Database);
  private readonly giftcardService = inject(GiftcardService);
  protected readonly search = inject(CardSearch);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);

  get balanceAfterTopUp() {
    // Only for display: the balance is the one read at the check, and the amount itself is sent to
    // the service, not this sum.
    return sumOf([this.balance, this.amount], Number);
  }

  ngOnInit() {
    // A card handed in fills the number only; the cvv stays empty until it is typed or a found
    // card brings it.
    this.barcodeNumber = this.giftcard?.barcodeNumber ?? '';
    this.isTypeIn = !!this.giftcard;
  }

  /** After a try whose answer was lost, the card may have changed all the same. */
  dismiss() {
    // Without an attempt nothing was sent, so the caller gets no data and does not reload its
    // list.
    return this.dialogs.close(this, this.attempt && { reload: true });
  }

  setTypeInState() {
    this.isTypeIn = true;
  }

  async barcodeScan() {
    this.accept(await this.search.scan(UNREADABLE));
  }

  async checkBarcode() {
    // A checked card is not looked up again. activateGiftCard clears isChecked when the card has
    // changed, which opens this way once more.
    if (!this.isChecked) this.accept(await this.search.byNumber(this.barcodeNumber, this.cvv));
  }

  /** Whole dollars only. Gives what the field is to show. */
  validPaidPrice(typed: string) {
    // An empty text passes too, so the field can be cleared. '12.5' fails: the alert shows, and
    // both the amount and the field become empty.
    const isWhole = /^\d*$/.test(typed);
    if (!isWhole) void this.messages.alert(AMOUNT_ERROR);
    return (this.amount = isWhole ? typed : '');
  }

  async activateGiftCard() {
    // isBusy is set before the first await, so a second tap in the meantime returns here.
    if (!this.isChecked || !this.amount || this.isBusy) return;
    this.isBusy = true;
    // The id and time survive a failed press, while the amount and name are read afresh for each
    // one.
    this.attempt ??= { logId: this.db.newId(), at: Date.now() };
    const loading = { ...this.attempt, amount: this.amount, name: this.name, phoneNumber: this.phoneNumber };
    try {
      // The service returns the amount that the top-up message shows.
      const amount = await this.giftcardService[this.activatedAt ? 'topUp' : 'activate'](this.docId, loading);
      await this.messages.alert(this.activatedAt ? toppedUp(amount) : activated(new Date(loading.at)));
      await this.dismiss();
    } catch (error) {
      // Released only on failure. After success the dialog closes while still busy, so no further
      // press gets through.
      this.isBusy = false;
      if (!(error instanceof CardChanged)) return tellFailure(this.messages, 'The amount was not confirmed.', error);
      // The fields now describe an outdated card, so the guard at the top of this method blocks
      // further presses until a new check.
      this.isChecked = this.detailOpen = false;
      void this.messages.alert(CHANGED);
    }
  }

  private accept(found?: Doc<GiftCard>) {
    if (!found) return;
    const { id, data: card } = found;
    const state = stateOf(card, new Date());
    // Leaves before any field is set, so a deactivated card never counts as checked.
    if (state === 'deactivated') return void this.messages.alert(deactivated(card.deactivatedDetail));
    this.docId = id;
    this.barcodeNumber = card.barcodeNumber;
    this.cvv = card.cvv;
    this.name = card.name ?? '';
    this.phoneNumber = card.phoneNumber ?? '';
    this.balance = state === 'active' ? card.amount : undefined;
    // The date doubles as the sign for a top-up. An active card without a usable date gets the
    // present time, as undefined would send it to activate instead.
    this.activatedAt = state === 'active' ? (toDate(card.activatedAt) ?? new Date()) : undefined;
    this.isChecked = this.isTypeIn = true;
    // The details open half a second after the card is accepted.
    this.held.after('opening', OPENING_MS, () => (this.detailOpen = true));
  }
}
