// Voiding bills, and deleting them for good.
import { billPath, orderPath, plainShopkey } from '#records';
import { holdsPayments, ordersOn, releaseFields } from '#records/bills';
import { askOnce, tellFailure } from '#ui';
import { dropCashOuts } from '../cash-outs';
import { isOpen } from '../order-voids';
import type { HistoryPage } from './history.page';
import type { HistoryRow } from './rows';

export async function askToVoid(page: HistoryPage, row: HistoryRow) {
  const question = { header: 'Remove bill', message: 'Are you sure you want to remove this bill?', ok: 'Remove' };
  if (await askOnce(page.held, 'remove', () => page.messages.confirm(question))) await page.clear(row);
}

export async function voidBills(page: HistoryPage, rows: HistoryRow[]) {
  page.clearLoading = true;
  try {
    for (const row of rows) await voidBill(page, row);
  } catch (error) {
    tellFailure(page.messages, 'The bill was not removed.', error);
  } finally {
    page.clearLoading = false;
  }
}

async function voidBill(page: HistoryPage, { id, billdata }: HistoryRow) {
  const { shopkey, tbldata } = billdata;
  const orders = await page.voids.find(ordersOn(billdata), id);
  // Their customer has paid online, and is not there to ask for the money.
  if (billdata.onlinepay && holdsPayments(billdata.data ?? []) && orders.some(({ order }) => order && isOpen(order)))
    return page.presentToast('Please refund all payments first.');
  const changes = releaseFields(tbldata?.[0]?.detail ?? {});
  await page.orderHelper.voidBill(id, billdata, shopkey, writes => {
    page.voids.write(writes, orders, shopkey, changes);
    dropCashOuts(writes, shopkey, billdata.data);
  });
  page.voids.tellKitchen(orders);
  page.presentToast(orders.length ? 'Removed bill and order(s)' : 'Removed bill. Could not find related orders');
}

export async function deleteWithOrders(page: HistoryPage, row: HistoryRow) {
  if (page.mayDelete && (await agrees(page, { header: 'Are you sure you want to remove this bill completely?' })))
    await deleteBill(
      page,
      row,
      (await page.voids.find(ordersOn(row.billdata), row.id)).map(({ orderkey }) => orderkey),
    );
}

export async function deleteAlone(page: HistoryPage, row: HistoryRow) {
  if (await agrees(page, { header: 'Are you sure to remove this bill?', subHeader: row.orderno })) await deleteBill(page, row, []);
}

const agrees = ({ held, messages }: HistoryPage, question: { header: string; subHeader?: string }) =>
  askOnce(held, 'remove', () => messages.confirm({ ...question, ok: 'Yes, remove' }));

async function deleteBill(page: HistoryPage, { id, billdata }: HistoryRow, orderkeys: string[]) {
  try {
    await page.db.batch(writes => {
      for (const path of [billPath(id), ...orderkeys.map(orderPath)]) writes.delete(path);
      dropCashOuts(writes, plainShopkey(billdata.shopkey), billdata.data);
    });
  } catch (error) {
    return tellFailure(page.messages, 'The bill was not deleted.', error);
  }
  page.presentToast('Deleted.');
}
