/*
 * Puts the questions that come before a refund or a reversal, then hands the answers to
 * `Refunding`, which moves the money. A refund runs from the password through the choice of
 * payment and of full or partial to `refundFunc`; a reversal runs from the password and a
 * confirmation to `cancelbillFunc`. Questions go through `ask`, which drops an answer if the
 * selected bill's `paid` array was replaced meanwhile. The reason travels in the shared field
 * `refundReason`, so it must be set before `refundFunc`, which reads it at its start.
 */
import { inCents, moneyText, typedAmount } from '#records';
import { fullRefundOf, refundableOf, refundChoices, tipOf } from '#records/tenders';
import { askOnce, type Question } from '#ui';
import { askPasscode } from '#ui/passcode';
import { PayPart } from '../pay-part';
import type { Points } from './points';
import { JUST_CHANGED, type Refunding } from './refunding';

const REASON_FIELD = { refundReason: { placeholder: 'option) refund reason' } };

/** What staff are asked before money goes back. */
export class RefundQuestions extends PayPart {
  constructor(
    private readonly points: Points,
    private readonly refunding: Refunding,
  ) {
    super();
  }

  async refund() {
    if (await this.passes('Enter Password for Refund', 'Password for refund')) await this.refundStart();
  }

  /**
   * Asks for no password itself. A caller that needs one goes through `refund`.
   */
  async refundStart() {
    // Until every dish has its price, the bill seems overpaid. What is given back of that is in no list of refunds.
    if (this.sale.requirePrice) return this.sale.requirePriceWarning();
    const buttons = refundChoices(this.sale.bill.paid ?? []);
    if (!buttons.length) return this.till.presentToast('There are no payments to refund.');
    const question = { header: 'Select a payment to refund', buttons };
    // With a single payment there is nothing to choose, so its place is taken straight from the
    // button.
    const index = buttons.length === 1 ? buttons[0].value : await this.ask(() => this.messages.sheet(question));
    // Compared with `undefined` because 0 is a valid place, that of the first payment.
    if (index !== undefined) await this.doRefund(index);
  }

  /** `index`, here and below, is the payment's place in the selected sub-bill. */
  async doRefund(index: number) {
    const { messages, sale, refunding } = this;
    const { paid = [] } = sale.bill;
    if (!fullRefundOf(paid, index)) return this.till.presentToast('This payment has been refunded in full.');
    // `recoverRefunds` may book a refund that the bill did not know of. That changes what is left
    // to give back, so it has to finish before staff are offered anything.
    const [notice] = await Promise.all([this.points.noticeFor(paid[index]), refunding.recoverRefunds([paid[index]])]);
    // Another array means that the payments or the selected sub-bill changed during the wait, and
    // `index` may now point to another payment.
    if (sale.bill.paid !== paid) return;

    // Cleared first, because the tip branch of `partialRefund` calls `refundFunc` without setting
    // a reason and would otherwise pass on that of an earlier refund.
    refunding.refundReason = null;
    // The text is both the button and the answer compared below, so it is built once.
    const full = `Full Refund${tipOf(paid, index) ? ' (inc Tip)' : ''}`;
    const extent = await this.ask(() => messages.sheet({ header: 'Refund Option', buttons: [full, 'Partial Refund', 'Cancel'] }));
    if (extent === 'Partial Refund') return this.partialRefund(index, notice);
    if (extent !== full) return;

    const message = `Providing a refund reason will assist your settlement team. ${notice}`;
    const answer = await this.ask(() =>
      messages.form({ header: 'Refund Reason (Option)', message, fields: REASON_FIELD, buttons: ['Cancel', 'Refund'] }),
    );
    if (!answer) return;
    refunding.refundReason = answer.values.refundReason.trim() || null;
    // Without an amount, `refundFunc` gives back all that is left, tip included.
    await refunding.refundFunc(index);
  }

  async partialRefund(index: number, pointsNotice = ''): Promise<void> {
    const { messages, refunding } = this;
    const { paid = [] } = this.sale.bill;
    if (paid[index].type === 'GiftCard') {
      const message = 'In the case of Gift Cards, partial refund is not possible \nOnly full refund is possible.';
      return void messages.alert({ header: 'Refund GiftCard Alert', message });
    }
    // A payment with a tip goes back whole or not at all. Agreeing here leads to the full refund
    // without the reason form.
    if (tipOf(paid, index)) {
      const message = 'You can only issue a full refund if the payment includes a tip';
      if (await this.ask(() => messages.confirm({ header: 'Cannot partial Refund', message, ok: 'Ok, Full Refund' })))
        await refunding.refundFunc(index);
      return;
    }

    const answer = await this.ask(() =>
      messages.form({
        header: 'Partial Refund',
        message: `Please specify the amount to be refunded. ${pointsNotice}\n(Providing a refund reason will assist your settlement team)`,
        fields: {
          refundAmount: { type: 'number', placeholder: 'REFUND AMOUNT (number only)', attributes: { inputmode: 'decimal' } },
          ...REASON_FIELD,
        },
        buttons: ['Cancel', 'Refund'],
        check: ({ refundAmount }) => !!typedAmount(refundAmount) || 'The amount should be a number.',
      }),
    );
    if (!answer) return;
    // The form checks only that a number was typed. The upper limit is checked here, in cents:
    // with 20.00 left, 20.00 goes through and 20.01 brings the warning.
    const [amount, most] = [Number(answer.values.refundAmount), refundableOf(paid[index])];
    if (inCents(amount) > inCents(most)) {
      const message = `Refund amount is greater than paid. You can refund up to ${moneyText(most)}`;
      // "Re-type" starts this method again, which reads the payments anew and shows the same
      // points notice.
      if (await this.ask(() => messages.confirm({ header: 'Warn] Check refund amount', message, ok: 'Re-type' })))
        await this.partialRefund(index, pointsNotice);
      return;
    }
    refunding.refundReason = answer.values.refundReason.trim() || null;
    await refunding.refundFunc(index, amount);
  }

  /** A terminal's payment is taken off the bill only once the terminal has given it back. */
  canReverse(index: number) {
    // The cases run from the strictest down, and their order matters: an online payment is refused
    // before anything else, and a tip is judged before the terminal's refund state, so a tipped
    // payment with a terminal response stays even when fully refunded.
    const { onlinepay, bill } = this.sale;
    const { tip, payResponse, refundResponse, refunded, fullRefunded, received } = bill.paid![index];
    if (onlinepay) return false;
    if (tip) return !payResponse;
    if (!payResponse?.eftPOSType || fullRefunded || (this.gv.refundIgnoreFeature && payResponse.result !== 'APPROVED')) return true;
    // The amount may be text, hence `Number`. A payment without any refund never matches.
    const isAllOf = (amount?: number | string) => refunded != null && inCents(refunded) === inCents(Number(amount));
    // Both are needed, an approved refund and a refunded sum that covers the payment. Of 80
    // received, 30 given back is not enough; after another 50 the sum is 80 and the payment may
    // go.
    return refundResponse?.result === 'APPROVED' && (isAllOf(payResponse.baseAmount) || isAllOf(received));
  }

  /** "Reverse & Cancel" */
  async cancelbill(index: number) {
    if (!(await this.passes('Enter Password for Cancel & Refund', 'Password for cancel'))) return;
    const question = { header: 'Cancel Payment', message: 'Are you sure to reverse and cancel this payment?', backdropDismiss: false };
    if (await this.ask(() => this.messages.confirm({ ...question, cancel: 'No', ok: 'Reverse & Cancel' })))
      await this.refunding.cancelbillFunc(index);
  }

  /** A shop that locks bills may have set no password for them. But while its passwords are not known, no entry is right. */
  private async passes(header: string, placeholder: string) {
    const { shop, codes, tries } = this.till;
    if (!shop.lockClearRemoveBill || (codes && !codes.password_clearbill)) return true;
    const question = { header, placeholder, code: codes?.password_clearbill, tries, wrong: 'Password is incorrect' };
    return !!(await this.ask(() => askPasscode(this.messages, question)));
  }

  /** An answer is about the payments as they were shown. It does not count when another till has changed them meanwhile. */
  private async ask<Answer>(question: () => Question<Answer>) {
    // The array itself is compared, not its contents, so this relies on changes to the payments
    // replacing the array. A dropped answer looks like a dismissed question, and callers need just
    // one check for both.
    const { paid } = this.sale.bill;
    const answer = await askOnce(this.held, 'refund', question);
    if (this.sale.bill.paid === paid) return answer;
    this.till.presentToast(JUST_CHANGED, 4000);
    return undefined;
  }
}
