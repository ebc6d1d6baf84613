/*
 * Moves a purchase along by the step named in `order.process`. `goToNextProcess` and
 * `toPrevProcess` take it forward and back, and `checkOut` leads from 'fourth' to 'pay' once the
 * amount will do, or in a test. The address check, the issue and the payment work on the one
 * `order` made here, so what one of them changes the others see. They also share `held`, which is
 * released when the component is destroyed.
 */
import { Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { GlobalVarService } from '#app';
import { environment, Held } from '#platform';
import { roundToCent, type Shop } from '#records';
import { LONGEST_MESSAGE, LONGEST_NAME, minimumOf, USUAL_MESSAGE } from '#records/giftcards';
import { Dialogs, type Inputs, Messages } from '#ui';
import { UiModule } from '#ui/controls';
import { EmailFieldComponent } from '../email-field.component';
import { SendingEmailComponent } from '../sending-email.component';
import { AddressCheck } from './address-check';
import { CardIssue } from './card-issue';
import { CardOrder } from './card-order';
import { CardPayment } from './card-payment';

/** A customer buys an e-gift card of one shop, step by step, and has it mailed to somebody. */
@Component({
  selector: 'app-giftcard-sale',
  imports: [UiModule, EmailFieldComponent, SendingEmailComponent],
  templateUrl: './giftcard-sale.component.html',
  styleUrl: './giftcard-sale.component.scss',
})
export class GiftcardSaleComponent implements OnInit, OnDestroy {
  /**
   * Exists for the type checker alone: `declare` creates no field at run time.
   */
  declare readonly opensWith: Inputs<GiftcardSaleComponent, 'shopkey' | 'shopdata'>;

  /** What the opener hands in. The order takes it over. */
  shopkey = '';
  shopdata: Shop = {};

  readonly gv = inject(GlobalVarService);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);
  private readonly held = new Held();

  /**
   * Field initialisers run from top to bottom, so `held` and `order` must stand above the helpers
   * that receive them, and `issue` above `payment`.
   */
  readonly order = new CardOrder();
  readonly addressCheck = new AddressCheck(this.order, this.held);
  readonly issue = new CardIssue(this.order, this.held, () => this.dismiss());
  readonly payment = new CardPayment(this.order, this.issue, this.held);

  agree = true;
  readonly freqAmount = [50, 100, 150, 200];
  isCustom = false;
  customAmount: number | null = null;
  protected readonly limits = { name: LONGEST_NAME, message: LONGEST_MESSAGE };
  protected readonly usualMessage = USUAL_MESSAGE;

  ngOnInit() {
    const { shopkey, shopdata } = this;
    Object.assign(this.order, { shopkey, shopdata, senderName: this.gv.user?.name?.slice(0, LONGEST_NAME) ?? '' });
    void this.payment.tellEarlier();
  }

  ngOnDestroy() {
    this.payment.unmount();
    this.held.releaseAll();
  }

  dismiss() {
    return this.dialogs.close(this);
  }

  openTerms() {
    this.gv.openWindow(`${environment.appWebOrigin}/gc-term-and-conditions`);
  }

  startTest() {
    // With this set, `checkOut` lets any amount through, even the 0 of an order for which none was
    // chosen.
    this.order.testStart = true;
    this.order.process = 'third';
  }

  selectAmount(choice: number | 'custom') {
    this.isCustom = choice === 'custom';
    // A custom choice starts at 0, which `checkOut` refuses until `validCustomAmount` has written
    // a real amount.
    this.order.selectedAmount = choice === 'custom' ? 0 : choice;
    this.customAmount = null;
  }

  validCustomAmount() {
    // An empty field is null and counts as 0, and text that is no number gives NaN and becomes 0
    // too.
    const dollars = Number(this.customAmount);
    this.order.selectedAmount = Number.isFinite(dollars) ? roundToCent(dollars) : 0;
  }

  private showAmountAlert(minimum: number) {
    const message = minimum
      ? `The minimum purchase amount is $${minimum}.\nPlease enter an amount greater than the minimum purchase amount.`
      : 'You entered an incorrect amount.\nPlease check the amount.';
    void this.messages.alert({ header: 'Incorrect Amount', message });
  }

  async goToNextProcess() {
    if (this.order.process === 'start') this.order.process = 'first';
    else if (this.order.process === 'third') this.order.process = 'fourth';
    else if (this.order.process === 'fourth') await this.checkOut();
  }

  toPrevProcess() {
    if (this.order.process === 'fourth') {
      this.order.process = 'third';
    } else if (this.order.process === 'pay') {
      this.payment.unmount();
      this.order.process = 'fourth';
    } else {
      this.addressCheck.enterAnew();
    }
  }

  private async checkOut() {
    const { order } = this;
    const minimum = minimumOf(order.shopdata);
    // With a minimum of 25, 24.99 is refused and 25 passes. Without a minimum, 0 and less are
    // still refused, and the alert then names no figure.
    const isTooLow = order.selectedAmount <= 0 || order.selectedAmount < minimum;
    if (isTooLow && !order.testStart) return this.showAmountAlert(minimum);
    order.process = 'pay';
    await this.payment.checkWebPaymethod(order.selectedAmount);
  }
}
