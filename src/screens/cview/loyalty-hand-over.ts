import { DestroyRef, inject, Injectable } from '@angular/core';
import { Held } from '#platform';
import { type EarningPayment, type EarningStep, referenceOf, type SubBill } from '#records';
import { grandTotalOf } from '#records/bills';
import { CustomerDevices, isAtRest, isAtTill, loyaltyScreenModal } from '#rewards';
import { Dialogs } from '#ui';

function paymentOf(bill: SubBill | undefined): EarningPayment | undefined {
  const first = bill?.paid?.[0];
  const pspReference = first?.payResponse?.result === 'APPROVED' && referenceOf(first);
  return bill && first && pspReference ? { totalPaid: grandTotalOf(bill), pspReference, source: first.type } : undefined;
}

/** Lays the loyalty screen over the bill for as long as the till has an earning under way on this device. */
@Injectable()
export class LoyaltyHandOver {
  private currentStep: EarningStep = 'wait-screen';
  /** Undefined until the till has been heard. */
  private till?: { payment?: EarningPayment };
  private readonly held = new Held(inject(DestroyRef));
  private readonly devices = inject(CustomerDevices);
  private readonly dialogs = inject(Dialogs);

  async monitorCurrentStep(shopkey: string) {
    this.held.releaseAll();
    this.currentStep = 'wait-screen';
    this.till = undefined;
    const deviceId = await this.held.latest('device', this.devices.ownId());
    this.held.open('device', () => this.devices.follow(shopkey, deviceId, ({ currentStep }) => this.takeStep(currentStep)));
  }

  /** `bill` is the sub-bill that staff have chosen, whichever tab a customer has touched. */
  tillShows(bill: SubBill | undefined, isShown: boolean) {
    const before = this.till;
    const payment = paymentOf(bill);
    this.till = { payment };
    if (!before) return this.presentLoyaltyModal();
    // A till that went down in an earning never ends it, and the waiting screen has no button.
    const hasMovedOn = !isShown || payment?.pspReference !== before.payment?.pspReference;
    if (hasMovedOn && isAtTill(this.currentStep)) this.dialogs.dismiss(this.held, loyaltyScreenModal);
  }

  private takeStep(step: EarningStep) {
    if (step === this.currentStep && isAtTill(step)) return;
    this.currentStep = step;
    if (isAtRest(step)) this.dialogs.dismiss(this.held, loyaltyScreenModal);
    else this.presentLoyaltyModal();
  }

  private presentLoyaltyModal() {
    const payment = this.till?.payment;
    if (payment && !isAtRest(this.currentStep)) void this.dialogs.open(this.held, loyaltyScreenModal, { payment });
  }
}
