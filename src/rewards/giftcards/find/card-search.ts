/*
 * Turns a scanned or typed gift card into its document, or into a message for staff. `scan` reads
 * the code and passes number and CVV on to `byNumber`, which asks the service. Callers get
 * undefined whenever there is no card to use, and need not report it themselves.
 */
import { inject, Injectable } from '@angular/core';
import { Database, type Doc } from '#platform';
import { groupedNumber, type PresentedCard } from '#records/giftcards';
import { type AlertOptions, hadTooManyTries, Messages, tellFailure } from '#ui';
import { type BarcodeRefusal, GiftcardService } from '..';
import { BarcodeScanService, type ScanFailure } from '../../scanning';

const NOT_CHECKED = 'The gift card could not be checked.';

const reasons: Record<BarcodeRefusal['error'] | 'TOO_MANY', string> = {
  BARCODE_IS_NOT_EXIST: 'That gift card does not exist.\nPlease check the barcode number or cvv once again.',
  SHOPKEY_ERROR: 'This gift card was not issued by this restaurant, \nor the barcode number or CVV does not match. \nPlease check again',
  EXPIRED: 'This gift card has expired.\nPlease check the barcode number or cvv once again.',
  TOO_MANY: 'There were too many wrong tries today.\nPlease take another payment, and check this gift card again tomorrow.',
};

const scanFailed = (message: string): AlertOptions => ({ header: 'BARCODE SCAN FAIL', message });

/** For a dialog that asks for a gift card: finds one that the shop takes, or tells staff why there is none. */
@Injectable({ providedIn: 'root' })
export class CardSearch {
  isBusy = false;
  private readonly db = inject(Database);
  private readonly scanService = inject(BarcodeScanService);
  private readonly giftcardService = inject(GiftcardService);
  private readonly messages = inject(Messages);

  /** `unreadable` says what each dialog has to say of a barcode that holds no gift card. */
  async scan(unreadable: Record<ScanFailure, string>): Promise<Doc<PresentedCard> | undefined> {
    const scanned = await this.scanService.scanCode().catch(() => undefined);
    if (scanned?.type === 'Gift Card') return this.byNumber(scanned.barcode.number, scanned.barcode.cvv);
    // A scan that failed leaves `scanned` undefined and counts as a format error; a code that was
    // read but is of another type is a type error. Cancelling stays silent.
    if (!scanned?.cancelled) void this.messages.alert(scanFailed(unreadable[scanned ? 'BARCODE_TYPE_ERROR' : 'BARCODE_FORMAT_ERROR']));
    return undefined;
  }

  async byNumber(typed: string, cvv: string): Promise<Doc<PresentedCard> | undefined> {
    // A second lookup during the first is dropped without a message, as is one with an empty
    // field.
    if (!typed || !cvv || this.isBusy) return undefined;
    if (this.db.offline) {
      tellFailure(this.messages, NOT_CHECKED, { code: 'unavailable' });
      return undefined;
    }
    this.isBusy = true;
    try {
      return (await this.giftcardService.validBarcode(groupedNumber(typed), cvv)).doc;
    } catch (failure) {
      // A refusal names its reason in `error`. Without one, the failure is either the limit on
      // tries or a lookup that did not work, which says nothing about the card.
      const error = (failure as Partial<BarcodeRefusal>).error ?? (hadTooManyTries(failure) ? 'TOO_MANY' : undefined);
      if (error) void this.messages.alert(scanFailed(reasons[error]));
      else tellFailure(this.messages, NOT_CHECKED, failure);
      return undefined;
    } finally {
      this.isBusy = false;
    }
  }
}
