import { type Bill, billPath, businessDay, type DetailEntry, isEqual, midnightOf, toDate } from '#records';
import type { Database, Doc } from '#platform';
import { payatshopModal } from '#pos/payment/payatshop';
import { askOnce, tellFailure } from '#ui';
import { readCodes } from '../store';
import type { SaleresultPage } from './saleresult.page';

/** Shows the bill of a discount, refund or surcharge in the pay page. The user's current shop stays what it is. */
export async function openBillOf(page: SaleresultPage, { orderkeyArr, createdDate }: DetailEntry) {
  const { db, held, messages, dialogs, payPage, shop } = page;
  if (!shop || dialogs.isOpen(held, payatshopModal)) return;
  const reading = Promise.all([orderkeyArr?.length ? billsOf(db, shop.shopval, orderkeyArr[0]) : [], readCodes(db, shop)]);
  const read = await held.latest('bill', reading).catch(error => tellFailure(messages, 'The bill did not load.', error));
  if (!read) return;
  const [bills, codes] = read;
  // An order that was paid twice has two.
  const bill = bills.find(({ data }) => Number(toDate(data.createdDate)) === Number(toDate(createdDate))) ?? bills.at(0);
  if (!bill) return void askOnce(held, 'no bill', () => messages.alert({ header: 'No record found', buttons: ['Ok'] }));

  await payPage.openCheckout({ bill, billshop: { id: shop.shopval, data: shop.shopdata, codes } }, held);
  await followBill(page, bill);
}

async function billsOf(db: Database, shopkey: string, orderkey: string) {
  // The report itself needs none of the rules for bills.
  const { billsOfOrders } = await import('#records/bills');
  return db.list(billsOfOrders(shopkey, [orderkey]));
}

/** What was refunded or voided there shows in the report at once. */
async function followBill(page: SaleresultPage, { id, data: before }: Doc<Bill>) {
  const { db, held, shop, store } = page;
  // Not everybody may read a voided bill.
  const after = await held.latest('bill', db.current(billPath(id))).catch(() => undefined);
  if (!shop || (after?.shopkey === before.shopkey && isEqual(after.updatedDate, before.updatedDate))) return;
  const day = businessDay(toDate(before.createdDate), shop.resettime).start;
  // The cloud drops the day's stored figures too, but perhaps not before they are read here.
  const recounting = midnightOf(day) < page.today ? store.recount(shop, day) : undefined;
  await held.latest('bill', Promise.resolve(recounting)).catch(error => console.warn('The day was not counted anew.', error));
  await page.getdata();
}
