import { inject } from '@angular/core';
import { Database, type Doc, type Held } from '#platform';
import { PayPage, payatshopModal } from '#pos/payment/payatshop';
import { type Bill, billPath, businessDay, type DetailEntry, isEqual, midnightOf, toDate } from '#records';
import { askOnce, Dialogs, Messages, popover, tellFailure } from '#ui';
import { readCodes, ReportStore } from '../store';
import type { DateChoice } from './date-choice';
import type { ReportLoader } from './report-loader';
import { type DetailKind, detailsOf } from './rules/details';
import type { ShopChoice } from './shop-choice';

const detailPopover = popover(
  () => import('./salesresult-popover/salesresult-popover.component').then(m => m.SalesresultPopoverComponent),
  { cssClass: 'wider' },
);

/** Lists the discounts, refunds or surcharges behind an amount, and opens their bills. */
export class AmountDetails {
  private readonly db = inject(Database);
  private readonly store = inject(ReportStore);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);
  private readonly payPage = inject(PayPage);

  constructor(
    private readonly held: Held,
    private readonly shops: ShopChoice,
    private readonly dates: DateChoice,
    private readonly loader: ReportLoader,
  ) {}

  async presentDetailPopover(event: Event | undefined, kind: DetailKind) {
    const detailList = detailsOf(this.loader.figures, kind);
    if (detailList.length) await this.dialogs.open(this.held, detailPopover, { parent: this, detailList }, { event });
  }

  /** Shows the entry's bill in the pay page. The user's current shop stays what it is. */
  async onPaymentDetailClick({ orderkeyArr, createdDate }: DetailEntry) {
    const { db, held, messages } = this;
    const { shop } = this.shops;
    if (!shop || this.dialogs.isOpen(held, payatshopModal)) return;
    const reading = Promise.all([orderkeyArr?.length ? this.billsOf(shop.shopval, orderkeyArr[0]) : [], readCodes(db, shop)]);
    const read = await held.latest('bill', reading).catch(error => tellFailure(messages, 'The bill did not load.', error));
    if (!read) return;
    const [bills, codes] = read;
    // An order that was paid twice has two.
    const bill = bills.find(({ data }) => Number(toDate(data.createdDate)) === Number(toDate(createdDate))) ?? bills.at(0);
    if (!bill) return void askOnce(held, 'no bill', () => messages.alert({ header: 'No record found', buttons: ['Ok'] }));

    await this.payPage.openCheckout({ bill, billshop: { id: shop.shopval, data: shop.shopdata, codes } }, held);
    await this.followBill(bill);
  }

  private async billsOf(shopkey: string, orderkey: string) {
    // The report itself needs none of the rules for bills.
    const { billsOfOrders } = await import('#records/bills');
    return this.db.list(billsOfOrders(shopkey, [orderkey]));
  }

  /** What was refunded or voided there shows in the report at once. */
  private async followBill({ id, data: before }: Doc<Bill>) {
    const { db, held, store } = this;
    const { shop } = this.shops;
    // Not everybody may read a voided bill.
    const after = await held.latest('bill', db.current(billPath(id))).catch(() => undefined);
    if (!shop || (after?.shopkey === before.shopkey && isEqual(after.updatedDate, before.updatedDate))) return;
    const day = businessDay(toDate(before.createdDate), shop.resettime).start;
    // The cloud drops the day's stored figures too, but perhaps not before they are read here.
    const recounting = midnightOf(day) < this.dates.today ? store.recount(shop, day) : undefined;
    await held.latest('bill', Promise.resolve(recounting)).catch(error => console.warn('The day was not counted anew.', error));
    await this.loader.getdata();
  }
}
