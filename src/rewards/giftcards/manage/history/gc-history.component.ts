/*
 * Shows the log of one gift card in a dialog. The card comes in when the dialog opens, its id
 * fetches the lines, and a failed fetch is shown as a state of its own, apart from an empty log.
 */
import { Component, inject, type OnInit } from '@angular/core';
import type { HistoryLine } from '#records/giftcards';
import { Dialogs, type Inputs } from '#ui';
import { UiModule } from '#ui/controls';
import { dateText } from '#ui/date-text';
import { GiftcardService } from '../..';
import { LogAmountComponent } from '../../log-amount.component';
import type { ListedCard } from '../listing';

/** A card's payments, refunds and top-ups. */
@Component({
  selector: 'app-gc-history',
  imports: [UiModule, LogAmountComponent],
  templateUrl: './gc-history.component.html',
})
export class GcHistoryComponent implements OnInit {
  /**
   * Unlike the check dialog, this one cannot be opened without a card, which is why giftcard needs
   * no check for undefined.
   */
  declare readonly opensWith: Inputs<GcHistoryComponent, 'giftcard'>;

  giftcard!: ListedCard;
  paidLog: HistoryLine[] = [];
  failed = false;

  private readonly giftcardService = inject(GiftcardService);
  private readonly dialogs = inject(Dialogs);

  ngOnInit() {
    void this.load();
  }

  async load() {
    // A failure becomes undefined, so load never rejects on it and ngOnInit can leave it
    // unawaited.
    const log = await this.giftcardService.getGiftcardPaidLog(this.giftcard.id).catch(() => undefined);
    // Set on each load, so a later one that succeeds clears the failure, and one that fails
    // empties the lines.
    this.failed = !log;
    this.paidLog = log?.data ?? [];
  }

  transformDateFormat({ createdDate }: HistoryLine) {
    return dateText(createdDate, 'HH:mm dd MMM yyyy');
  }

  dismiss() {
    return this.dialogs.close(this);
  }
}
