import { type DetailEntry, toDate } from '#records';
import { billsOfOrders } from '#records/bills';
import { payatshopModal } from '#pos/payment/payatshop';
import { askOnce, tellFailure } from '#ui';
import type { SaleresultPage } from './saleresult.page';

/** Shows the bill of a discount, refund or surcharge in the pay page. The user's current shop stays what it is. */
export async function openBillOf({ db, gv, held, messages, dialogs, shop }: SaleresultPage, { orderkeyArr, createdDate }: DetailEntry) {
  if (!shop || dialogs.isOpen(held, payatshopModal)) return;
  const reading = orderkeyArr?.length ? db.list(billsOfOrders(shop.shopval, orderkeyArr.slice(0, 1))) : Promise.resolve([]);
  const bills = await held.latest('bill', reading).catch(error => tellFailure(messages, 'The bill did not load.', error));
  if (!bills) return;
  // An order that was paid twice has two.
  const bill = bills.find(({ data }) => Number(toDate(data.createdDate)) === Number(toDate(createdDate))) ?? bills.at(0);
  if (!bill) return void askOnce(held, 'no bill', () => messages.alert({ header: 'No record found', buttons: ['Ok'] }));

  Object.assign(gv, { billdata: bill.data, billid: bill.id, billshop: { id: shop.shopval, data: shop.shopdata } });
  await dialogs.open(held, payatshopModal, { isModal: true });
  Object.assign(gv, { billdata: null, billid: null, billshop: null, tbldata: null });
}
