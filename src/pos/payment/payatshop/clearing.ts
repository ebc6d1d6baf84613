// Freeing a table without a payment, and voiding.
import type { Writes } from '#platform';
import { isPaid, orderPath, voidedShopkey } from '#records';
import { releaseFields } from '#records/bills';
import { askOnce, rich, tellFailure } from '#ui';
import { askPasscode } from '#ui/passcode';
import { dropCashOuts } from '../cash-outs';
import { leave } from './leaving';
import type { PayatshopPage } from './payatshop.page';

export async function askToClear(page: PayatshopPage) {
  if (!page.chkResetClearAvailable()) return;
  const answer = await askOnce(page.held, 'clear', () =>
    page.messages.form({
      header: 'Clear Table',
      message: 'Skip Payment and release table',
      fields: { reason: { placeholder: 'Memo(option)' } },
      buttons: ['Cancel', 'Clear and Void', 'Clear Table'],
    }),
  );
  if (!answer) return;
  const memo = answer.values.reason.trim();
  await (answer.button === 'Clear Table' ? page.clear(memo, false) : page.checkClearRemoveBillLocked(memo, true));
}

export async function mayVoid({ shop, codes, held, messages }: PayatshopPage) {
  if (!shop.lockClearRemoveBill) return true;
  const { password_clearbill, password_manage } = codes ?? {};
  const question = password_clearbill
    ? { header: 'Enter Password for Clear and Void', code: password_clearbill, wrong: 'Password for Clear & Void is incorrect' }
    : { header: 'Enter Password for Management', code: password_manage || null, wrong: 'Password for management is incorrect' };
  return !!(await askOnce(held, 'clear', () => askPasscode(messages, { ...question, placeholder: 'Password for management' })));
}

export async function clearOrders(page: PayatshopPage, memo: string, voids: boolean) {
  const { orderkeyArr = [], detail } = page.docket;
  const voidsBill = voids && !!page.storedBill && (orderkeyArr.length < 2 || (await askToVoidBill(page, orderkeyArr.length - 1)));
  if (voidsBill === undefined || page.onCheckout) return;

  const changes = { ...releaseFields(detail), 'orderinfo.cleared': memo || true };
  const voided = voids ? await page.voids.find(orderkeyArr, page.billKey) : [];
  const writeOrders = (writes: Writes) => {
    if (voids) page.voids.write(writes, voided, detail.shopkey, changes);
    else for (const orderkey of orderkeyArr) writes.update(orderPath(orderkey), changes);
    if (voidsBill || !page.storedBill) dropCashOuts(writes, detail.shopkey, page.splitbill);
  };
  page.onCheckout = true;
  try {
    if (!page.storedBill && (await isPaidElsewhere(page))) return tellPaidElsewhere(page);
    if (voidsBill) await page.orderHelper.updateBill(page.billKey, { shopkey: voidedShopkey(detail.shopkey) }, writeOrders);
    else await page.db.batch(writeOrders);
  } catch (error) {
    page.onCheckout = false;
    return tellFailure(page.messages, 'The table was not cleared.', error);
  }
  page.voids.tellKitchen(voided);
  if (voidsBill) page.presentToast('Removed');
  else if (!orderkeyArr.length) page.presentToast('No orders found to be cleard');
  await page.clearSavedbill();
  await leave(page);
}

async function isPaidElsewhere({ db, docket }: PayatshopPage) {
  const orders = await Promise.all((docket.orderkeyArr ?? []).map(orderkey => db.current(orderPath(orderkey)).catch(() => undefined)));
  return orders.some(order => order && isPaid(order));
}

function tellPaidElsewhere(page: PayatshopPage) {
  page.onCheckout = false;
  const words = { header: 'Table not cleared', message: 'This order has already been paid on another device.' };
  void askOnce(page.held, 'clear', () => page.messages.alert(words));
}

function askToVoidBill({ held, messages }: PayatshopPage, others: number) {
  return askOnce(held, 'clear', () =>
    messages.alert({
      header: 'Multi Order found',
      message: rich`This order linked with ${others} more order(s).<br />Would you like to remove all order and paid record?`,
      buttons: ['Cancel', { text: 'Clear table only', value: false }, { text: 'Remove all', value: true }],
    }),
  );
}
