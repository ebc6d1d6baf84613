/*
 * Plays staff at the payment dialogs in tests, from the tap that opens one to the payment on the
 * bill. The page's own method opens the dialog, `opened` builds the component from the inputs it
 * was given, and the helper then enters, checks and confirms. The promise of the opening call is
 * kept aside and awaited last, together with the step that closes the dialog.
 */
import type { Type } from '@angular/core';
import { vi } from 'vitest';
import { type Bill, billPath, type GiftCard, type Shop, type Voucher } from '#records';
import type { TerminalKey } from '../../../../../cloud/runner/terminals';
import { GiftcardPayComponent } from '../../giftcard-pay/giftcard-pay.component';
import { PaycardPage } from '../../paycard/paycard.page';
import { VoucherPayComponent } from '../../voucher-pay/voucher-pay.component';
import { openPage, type Till } from '../pay.fixture';
import type { PayatshopPage } from '../payatshop.page';

export const withTerminal: Shop = { EFTPOS: { mode: 'servora', detail: { storeName: 'store', defaultDeviceID: 'T1', balanceAccID: 'B' } } };

export const giftcard = (fields: Partial<GiftCard> = {}): GiftCard => ({
  barcodeNumber: '1234 5678 9012 3456',
  cvv: '123',
  shopkeys: ['cafe1'],
  amount: '50.00',
  isActivated: true,
  activatedAt: new Date(),
  ...fields,
});

export function voucher(fields: Partial<Voucher> = {}): Voucher {
  // 24 hours after the call, so the voucher has yet to expire unless `fields` brings another date.
  const expireDate = new Date(Date.now() + 86_400_000);
  return { code: 'YRQ1LN532BPLM', shopkey: 'cafe1', type: 'fixed', amount: 20, used: false, expireDate, ...fields };
}

/** The dialog that the page has just opened, as a working component. */
async function opened<T extends object>({ device, person }: Till, type: Type<T>) {
  return device.make(type, (await person.dialog()).inputs as Partial<T>);
}

/** `done` settles when the dialog has closed and its payment is on the bill. */
export async function openCard(till: Till, page: PayatshopPage, amount?: number) {
  // Awaiting this here would hang, as the dialog has yet to be filled in. It is returned inside an
  // object because an async function waits for a bare promise.
  const done = page.cardTaking.showCardmodal();
  const card = await opened(till, PaycardPage);
  card.ngOnInit();
  // Comes after ngOnInit, which fills in the sum due. With no amount, or 0, that sum stays.
  if (amount) card.amountChanged(String(amount));
  return { card, done };
}

/** Answers at the platform's terminal, and gives what it was asked. */
export async function atTerminal({ project }: Till, key: TerminalKey) {
  const { terminals } = project.cloud;
  // The request turns up late: pay() first waits for news of the bill and notes the purchase.
  const { id, request } = await vi.waitUntil(() => terminals.waiting(project.id)[0], { timeout: 10_000, interval: 5 });
  terminals.press(project.id, id, key);
  return request;
}

export async function payByCard(till: Till, page: PayatshopPage, amount?: number) {
  const { card, done } = await openCard(till, page, amount);
  // Side by side, because pay() ends only after the terminal has answered. Without eftPOS there is
  // nobody to answer, and the falsy value passes through.
  await Promise.all([card.pay(), till.gv.eftPOS && atTerminal(till, 'approve'), done]);
}

/** The card is in the terminal when staff leave the page. */
export async function approveAfterLeaving(
  till: Till,
  page: PayatshopPage,
  { amount, meanwhile }: { amount?: number; meanwhile?: () => Promise<unknown> } = {},
) {
  const { card } = await openCard(till, page, amount);
  const paying = card.pay();
  await atTerminal(till, 'late');
  await meanwhile?.();
  page.ionViewWillLeave();
  // Marks the dialog as closed before the approval comes, so the payment takes the way of
  // takeLatePayment.
  card.ngOnDestroy();
  await Promise.all([atTerminal(till, 'approve'), paying]);
}

export async function openGiftcard(till: Till, page: PayatshopPage, code = '1234567890123456', cvv = '123') {
  const done = page.prepaidTaking.openGiftCardPayModal();
  const dialog = Object.assign(await opened(till, GiftcardPayComponent), { code, cvv });
  await dialog.verifyBarcode();
  return { dialog, done };
}

export async function payByGiftcard(till: Till, page: PayatshopPage) {
  const { dialog, done } = await openGiftcard(till, page);
  await Promise.all([dialog.confirm(), done]);
}

/**
 * The default is the code of `voucher()` in lower case and with spaces.
 */
export async function payByVoucher(till: Till, page: PayatshopPage, code = 'y r q 1 l n 5 3 2 b p l m') {
  const done = page.prepaidTaking.openVoucherPayModal();
  const dialog = Object.assign(await opened(till, VoucherPayComponent), { code });
  await dialog.verifyCode();
  await Promise.all([dialog.dismiss(), done]);
}

export const storedBill = ({ project }: Till, id: string) => project.db.get<Bill>(billPath(id));

/** As the payment history opens it. */
export async function reopen(till: Till, id: string) {
  // The bill must be stored by now.
  return openPage(till.device, { bill: { id, data: (await storedBill(till, id))! } });
}
