// What staff are asked before money goes back.
import { inCents, moneyText, typedAmount } from '#records';
import { askOnce, type Question } from '#ui';
import { askPasscode } from '#ui/passcode';
import type { PayatshopPage } from '../payatshop.page';
import { fullRefundOf, refundableOf, refundChoices, tipOf } from '../rules/refund';
import { recoverRefunds } from './lost-refunds';
import { pointsNotice } from './points';

const REASON_FIELD = { refundReason: { placeholder: 'option) refund reason' } };

/** An answer is about the payments as they were shown. It does not count when another till has changed them meanwhile. */
async function ask<Answer>(page: PayatshopPage, question: () => Question<Answer>) {
  const { paid } = page.bill;
  const answer = await askOnce(page.held, 'refund', question);
  if (page.bill.paid === paid) return answer;
  page.presentToast('The payments have just changed. Please check them again.', 4000);
  return undefined;
}

async function passesLock(page: PayatshopPage, header: string, placeholder: string) {
  const code = page.codes?.password_clearbill;
  if (!page.shop.lockClearRemoveBill || !code) return true;
  return !!(await ask(page, () => askPasscode(page.messages, { header, placeholder, code, wrong: 'Password is incorrect' })));
}

export async function askToRefund(page: PayatshopPage) {
  if (await passesLock(page, 'Enter Password for Refund', 'Password for refund')) await page.refundStart();
}

export async function choosePayment(page: PayatshopPage) {
  const buttons = refundChoices(page.bill.paid ?? []);
  if (!buttons.length) return page.presentToast('There are no payments to refund.');
  const index =
    buttons.length === 1 ? buttons[0].value : await ask(page, () => page.messages.sheet({ header: 'Select a payment to refund', buttons }));
  if (index !== undefined) await page.doRefund(index);
}

export async function chooseExtent(page: PayatshopPage, index: number) {
  const { messages } = page;
  const { paid = [] } = page.bill;
  if (!fullRefundOf(paid, index)) return page.presentToast('This payment has been refunded in full.');
  const [notice] = await Promise.all([pointsNotice(page, paid[index]), recoverRefunds(page, [paid[index]])]);
  if (page.bill.paid !== paid) return;

  page.refundReason = null;
  const full = `Full Refund${tipOf(paid, index) ? ' (inc Tip)' : ''}`;
  const extent = await ask(page, () => messages.sheet({ header: 'Refund Option', buttons: [full, 'Partial Refund', 'Cancel'] }));
  if (extent === 'Partial Refund') return page.partialRefund(index, notice);
  if (extent !== full) return;

  const message = `Providing a refund reason will assist your settlement team. ${notice}`;
  const answer = await ask(page, () =>
    messages.form({ header: 'Refund Reason (Option)', message, fields: REASON_FIELD, buttons: ['Cancel', 'Refund'] }),
  );
  if (!answer) return;
  page.refundReason = answer.values.refundReason.trim() || null;
  await page.refundFunc(index);
}

export async function askAmount(page: PayatshopPage, index: number, notice: string): Promise<void> {
  const { messages } = page;
  const { paid = [] } = page.bill;
  if (paid[index].type === 'GiftCard') {
    const message = 'In the case of Gift Cards, partial refund is not possible \nOnly full refund is possible.';
    return void messages.alert({ header: 'Refund GiftCard Alert', message });
  }
  if (tipOf(paid, index)) {
    const message = 'You can only issue a full refund if the payment includes a tip';
    if (await ask(page, () => messages.confirm({ header: 'Cannot partial Refund', message, ok: 'Ok, Full Refund' })))
      await page.refundFunc(index);
    return;
  }

  const answer = await ask(page, () =>
    messages.form({
      header: 'Partial Refund',
      message: `Please specify the amount to be refunded. ${notice}\n(Providing a refund reason will assist your settlement team)`,
      fields: {
        refundAmount: { type: 'number', placeholder: 'REFUND AMOUNT (number only)', attributes: { inputmode: 'decimal' } },
        ...REASON_FIELD,
      },
      buttons: ['Cancel', 'Refund'],
      check: ({ refundAmount }) => !!typedAmount(refundAmount) || 'The amount should be a number.',
    }),
  );
  if (!answer) return;
  const [amount, most] = [Number(answer.values.refundAmount), refundableOf(paid[index])];
  if (inCents(amount) > inCents(most)) {
    const message = `Refund amount is greater than paid. You can refund up to ${moneyText(most)}`;
    if (await ask(page, () => messages.confirm({ header: 'Warn] Check refund amount', message, ok: 'Re-type' })))
      await askAmount(page, index, notice);
    return;
  }
  page.refundReason = answer.values.refundReason.trim() || null;
  await page.refundFunc(index, amount);
}

export async function askToReverse(page: PayatshopPage, index: number) {
  if (!(await passesLock(page, 'Enter Password for Cancel & Refund', 'Password for cancel'))) return;
  const question = { header: 'Cancel Payment', message: 'Are you sure to reverse and cancel this payment?', backdropDismiss: false };
  if (await ask(page, () => page.messages.confirm({ ...question, cancel: 'No', ok: 'Reverse & Cancel' }))) await page.cancelbillFunc(index);
}
