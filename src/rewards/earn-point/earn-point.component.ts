/*
 * Leads from a typed phone number to earned points, on the till or on the customer's device, with
 * customerTablet telling the sides apart. goStep writes a step to the device's record, and hear
 * takes up the steps that the other side wrote, which moves currentStep and with it the panel.
 * checkNumber has to succeed on a side before onConfirmPoints can do anything there, since it sets
 * the member. After a confirmation the countdown or a tap ends in success.
 */
import { Component, EventEmitter, inject, Input, type OnDestroy, type OnInit, Output } from '@angular/core';
import { errorCode, Held } from '#platform';
import { type CustomerDevice, type EarningStep, type MemberBalance, pointsEarned } from '#records';
import { UiModule } from '#ui/controls';
import { COUNTDOWN_SECONDS, CustomerDevices } from '../customer-devices';
import { LoyaltyService } from '../loyalty.service';
import { EarnPointContentComponent } from './earn-point-content.component';
import { EarnPointInfoComponent } from './earn-point-info.component';
import { EarnPointKeypadComponent } from './earn-point-keypad.component';
import { ALREADY_EARNED, type Earning, PANELS } from './earning';
import { PointsSummaryComponent } from './points-summary.component';

/** The line may come and go for a while before it holds. */
const LOOK_AGAIN_MS = 3000;
const NOT_ADDED = 'Error occurred while adding points. Please try again.';

/** One earning, as the till or as the customer's device shows it. The two follow each other through the device's step. */
@Component({
  selector: 'app-earn-point',
  imports: [UiModule, EarnPointInfoComponent, EarnPointContentComponent, EarnPointKeypadComponent, PointsSummaryComponent],
  templateUrl: './earn-point.component.html',
  styleUrl: './earn-point.component.scss',
})
export class EarnPointComponent implements OnInit, OnDestroy {
  @Input({ required: true }) earning!: Earning;
  /** The customer's device, on either side. */
  @Input({ required: true }) deviceId!: string | null;
  @Input() customerTablet = false;
  @Output() readonly cancel = new EventEmitter<void>();
  @Output() readonly exit = new EventEmitter<void>();
  /**
   * Comes from the end of the countdown, from onConfirm, from hearing 'client-done', or from
   * finding the transaction once the device is at rest.
   */
  @Output() readonly success = new EventEmitter<boolean>();

  currentStep: EarningStep = 'keypad';
  phoneNumber = '';
  /** Whom the summary is about. */
  member?: { loyaltyId: string; phoneNumber: string };
  loyaltyData: MemberBalance = {};
  keypadError = '';
  summaryError = '';
  /**
   * Shared by the number check and the confirmation, so that neither starts while the other is
   * waiting.
   */
  isSaving = false;
  isConfirmed = false;
  remainingSeconds = COUNTDOWN_SECONDS;

  /** The device's step as last heard or written. */
  private deviceStep?: EarningStep;
  private isCountingDown = false;
  private readonly held = new Held();
  private readonly loyaltyService = inject(LoyaltyService);
  private readonly devices = inject(CustomerDevices);

  get earningPoints() {
    return pointsEarned(this.earning.totalPaid, this.earning.shopGroupData);
  }

  get panel() {
    // Once earned, the summary stays, even at a step without a panel of its own, such as
    // 'client-done'.
    if (this.isConfirmed) return 'summary';
    // A step without an entry gives undefined. The customer's side has none for 'keypad', which is
    // also the value that currentStep starts with.
    const panel = PANELS[this.customerTablet ? 'customer' : 'till'][this.currentStep];
    // A screen that was restarted at the summary has lost the number.
    return panel === 'summary' && !this.member ? 'keypad' : panel;
  }

  private get summaryStep(): EarningStep {
    return this.customerTablet ? 'client-confirm-earn' : 'confirm-earn';
  }

  ngOnInit() {
    this.held.open('device', () => this.devices.follow(this.earning.shopId, this.deviceId, (...heard) => this.hear(...heard)));
  }

  ngOnDestroy() {
    this.held.releaseAll();
  }

  goStep(step: EarningStep) {
    const { shopId, totalPaid, pspReference, source } = this.earning;
    // Set before the write, so that hear recognises this side's own step when it comes back and
    // ignores it.
    this.currentStep = this.deviceStep = step;
    // Only this step carries the payment along. A total of '45.50' goes out as the number 45.5.
    const handedOver = step === 'request-client' ? { totalPaid: Number(totalPaid), pspReference, source } : undefined;
    // The keypad comes back empty, if it does.
    if (handedOver) this.onNumberEntered('');
    this.devices.changeCurrentStepOnDevices(shopId, this.deviceId, step, handedOver);
  }

  onNumberEntered(text: string) {
    this.phoneNumber = text;
    this.keypadError = '';
  }

  async checkNumber() {
    if (this.isSaving) return;
    // Keys pressed during the calls change phoneNumber, but the member has to get the number that
    // was checked.
    const typed = this.phoneNumber;
    this.isSaving = true;
    this.keypadError = '';
    try {
      const check = await this.held.latest('call', this.loyaltyService.checkNumber(typed));
      if (!check.valid) return void (this.keypadError = check.message);
      // No balance in this group yet counts as 0 here, while addPoints treats it as an error,
      // because points have just been written by then.
      this.loyaltyData = (await this.balanceOf(check.loyaltyId)) ?? { totalUsablePoints: 0 };
      // Set after both calls have succeeded and before the step changes, because the panel falls
      // back to the keypad at a summary step without a member.
      this.member = { loyaltyId: check.loyaltyId, phoneNumber: this.loyaltyService.formatPhoneNumber(typed) };
      this.goStep(this.summaryStep);
    } catch (error) {
      console.warn('Error fetching loyalty data:', error);
      this.keypadError = 'uncaught error';
    } finally {
      this.isSaving = false;
    }
  }

  /**
   * Adds the points and shows the new balance. A failure leaves isConfirmed false and the member
   * in place, so the same earning can be tried again.
   */
  async onConfirmPoints() {
    if (this.isSaving || this.isConfirmed || !this.member) return;
    this.isSaving = true;
    this.summaryError = '';
    try {
      this.loyaltyData = await this.addPoints(this.member);
      this.goStep(this.summaryStep);
      this.isConfirmed = true;
    } catch (error) {
      console.warn('The points were not added.', error);
      // The first case arises when the points of this payment have gone to another number, for
      // example when both sides confirm at once.
      this.summaryError = errorCode(error) === 'functions/already-exists' ? ALREADY_EARNED : NOT_ADDED;
    } finally {
      this.isSaving = false;
    }
  }

  /** Starts the countdown, once the summary shows the new balance. */
  fiveSecondTimedButton(rendered: boolean) {
    if (!this.isConfirmed || !rendered || this.isCountingDown) return;
    this.isCountingDown = true;
    // The countdown runs in CustomerDevices and outlives this component, so the device comes to
    // rest even if the screen is gone. The callback gets the seconds left, and 0 means that it is
    // over.
    this.devices.countDown(this.earning.shopId, this.deviceId, this.customerTablet ? 'client-done' : 'confirm-earn', seconds => {
      if (seconds) this.remainingSeconds = seconds;
      else this.success.emit(true);
    });
  }

  onConfirm() {
    // A tap that comes before the countdown has begun would leave nobody to put the device to rest.
    this.fiveSecondTimedButton(true);
    this.goStep(this.customerTablet ? 'wait-screen' : 'client-done');
    this.success.emit(true);
  }

  onCancel() {
    this.cancel.emit();
  }

  onExit() {
    this.exit.emit();
  }

  /** Gives the new balance. */
  private async addPoints({ loyaltyId, phoneNumber }: NonNullable<typeof this.member>) {
    const { shopGroupId, shopId, totalPaid, source, pspReference } = this.earning;
    await this.held.latest(
      'call',
      this.loyaltyService.addPoints(shopGroupId, shopId, totalPaid, source, pspReference, phoneNumber, loyaltyId),
    );
    // If this read fails, the confirmation fails although the points are written. Pressing
    // "Confirm" again repeats the call for the same pspReference, which adds no second entry.
    const balance = await this.balanceOf(loyaltyId);
    if (!balance) throw new Error('The member has no balance.');
    return balance;
  }

  private balanceOf(loyaltyId: string) {
    return this.held.latest('call', this.loyaltyService.getLoyaltyByShopGroup(loyaltyId, this.earning.shopGroupId));
  }

  /**
   * Follows the device's record. A step that equals deviceStep is either this side's own write or
   * a repeat, and changes nothing.
   */
  private hear({ currentStep: step }: CustomerDevice, fromCache: boolean) {
    if (step === this.deviceStep) return;
    // What the till finds at first is left from an earning that was broken off.
    const isLeftOver = !this.customerTablet && !this.deviceStep;
    // A cached first value is not recorded, so the server's value after it still counts as left
    // over. Otherwise a till that opens on an old 'client-done' could report success before anyone
    // typed a number.
    if (!isLeftOver || !fromCache) this.deviceStep = step;
    if (isLeftOver) return;
    // Rest alone does not tell whether points were earned, so the till looks for the transaction
    // and leaves currentStep as it is.
    if (step === 'wait-screen') return void this.endIfEarned();
    this.currentStep = step;
    if (step === 'client-done') this.success.emit(true);
  }

  /** "client-done" stands only for a moment, and a till may miss it. */
  private async endIfEarned() {
    // Checked again at each new attempt, because the device may have moved on during the three
    // seconds in between.
    if (this.customerTablet || this.deviceStep !== 'wait-screen') return;
    const { shopGroupId, shopId, pspReference } = this.earning;
    const looking = this.loyaltyService.findTransactionByPspReference(shopGroupId, shopId, pspReference);
    try {
      // Without a transaction nothing happens, and the till keeps its panel.
      if (await this.held.latest('earned', looking)) this.success.emit(true);
    } catch (error) {
      console.warn('The earning was not looked up.', error);
      this.held.after('look again', LOOK_AGAIN_MS, () => void this.endIfEarned());
    }
  }
}
