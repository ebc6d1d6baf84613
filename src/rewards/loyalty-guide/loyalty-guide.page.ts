/*
 * Holds the guide texts and the value of the one to begin with, for a template in its own file. It
 * can be opened by route or as a modal.
 */
import { Component, inject } from '@angular/core';
import { Dialogs, type Inputs } from '#ui';
import { UiModule } from '#ui/controls';
import { guides } from './guides';

/** Tells a shop's staff what gift cards, vouchers and reward points are. */
@Component({
  selector: 'app-loyalty-guide',
  imports: [UiModule],
  templateUrl: './loyalty-guide.page.html',
  styleUrl: '../reading.scss',
})
export class LoyaltyGuidePage {
  /**
   * `value` is optional for the opener.
   */
  declare readonly opensWith: Inputs<LoyaltyGuidePage, never, 'value'>;

  value = 'giftcard';
  protected readonly guides = guides;
  private readonly dialogs = inject(Dialogs);

  close() {
    return this.dialogs.leave(this, '/home');
  }
}
