import { askOnce } from '#ui';
import type { PayatshopPage } from './payatshop.page';
import { NO_REFUNDS } from './rules/refund';
import { billAsOrdered } from './saved-bill';
import { takeBackCashOuts } from './tenders/refunding';

export async function askToReset(page: PayatshopPage) {
  if (!page.chkResetClearAvailable()) return;
  const question = { header: 'Would you like to reset?', message: 'All changes will be removed.', ok: 'Reset' };
  if (await askOnce(page.held, 'reset', () => page.messages.confirm(question))) page.resetFunc();
}

/** Back to the docket as it was ordered. */
export function resetBill(page: PayatshopPage) {
  const { gv, docket } = page;
  page.previousbillid = gv.billid ?? page.previousbillid;
  gv.billid = null;
  page.checkGiftcardPayExist();
  if (!page.storedBill) void takeBackCashOuts(page, page.splitbill);
  // They go with their payments. Left on the orders, they would be taken off the day's sales although everything is paid again.
  if (docket.orderinfo.refundcount) Object.assign(docket.orderinfo, NO_REFUNDS);
  page.splitbill = [billAsOrdered(page)];
  page.switchBill(0);
  void page.clearSavedbill();
}
