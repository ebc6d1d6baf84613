/*
 * Runs each removal from question to message. The passcode comes first, then a confirmation,
 * except for ticked rows, whose ticks stand for it. A void updates the bill's orders along with
 * the bill, while a deletion takes the documents away. `clear` asks nothing itself, so
 * `removeBill` and `multiClear` ask before they call it. The rows come from `listing`, which also
 * shows the closing messages.
 */
import { inject } from '@angular/core';
import { AuthDataService, GlobalVarService } from '#app';
import { Database, type Held } from '#platform';
import { billPath, orderPath, plainShopkey } from '#records';
import { cashOutsGone, holdsPayments, ordersOn, releaseFields } from '#records/bills';
import { askOnce, Messages, tellFailure } from '#ui';
import { askPasscode } from '#ui/passcode';
import { BillOrderHelper } from '../bill-order-helper';
import { isOpen, OrderVoids } from '../order-voids';
import type { Listing } from './listing';
import type { HistoryRow } from './rows';

/** Voids bills, one or several at a time, and deletes them for good. */
export class Removal {
  private readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly db = inject(Database);
  private readonly orderHelper = inject(BillOrderHelper);
  private readonly voids = inject(OrderVoids);
  private readonly messages = inject(Messages);

  clearMode = false;
  multiClearMode = false;
  /** The ids of the rows that are ticked to be voided. */
  readonly ticked = new Set<string>();
  /** A void is running. */
  clearLoading = false;

  constructor(
    private readonly listing: Listing,
    private readonly held: Held,
  ) {}

  /**
   * Being admin or owner is not enough without `removedcandelete`. `removeondb` lets an admin
   * through even so.
   */
  get mayVoid() {
    const { admin, shopowner, removedcandelete } = this.gv.user ?? {};
    return !!((admin || shopowner === 'owner') && removedcandelete);
  }

  async removeBill(row: HistoryRow) {
    if (await this.agrees({ header: 'Remove bill', message: 'Are you sure you want to remove this bill?', ok: 'Remove' }))
      await this.clear(row);
  }

  async clear(...rows: HistoryRow[]) {
    this.clearLoading = true;
    try {
      // One after another, and an error ends the loop: if the second of three fails, the first
      // stays void and the third is not tried. A bill that must be refunded first throws nothing,
      // so the loop goes on.
      for (const row of rows) await this.voidBill(row);
    } catch (error) {
      tellFailure(this.messages, 'The bill was not removed.', error);
    } finally {
      this.clearLoading = false;
    }
  }

  private async voidBill({ id, billdata }: HistoryRow) {
    const { shopkey, tbldata } = billdata;
    // Orders that were deleted, or that another bill has paid, are not among these. One that could
    // not be read comes without its `order`.
    const orders = await this.voids.find(ordersOn(billdata), id);
    // Their customer has paid online, and is not there to ask for the money.
    if (billdata.onlinepay && holdsPayments(billdata.data ?? []) && orders.some(({ order }) => order && isOpen(order)))
      return this.listing.presentToast('Please refund all payments first.');
    const changes = releaseFields(tbldata?.[0]?.detail ?? {});
    // Orders and cash-outs join the bill's own `writes`, so that none is changed without the
    // others.
    await this.orderHelper.voidBill(id, billdata, shopkey, writes => {
      this.voids.write(writes, orders, shopkey, changes);
      for (const cashOut of cashOutsGone(shopkey, billdata.data)) writes.delete(cashOut);
    });
    // Comes after the awaited write: if that throws, the kitchen is not told of a cancellation
    // that did not happen.
    this.voids.tellKitchen(orders);
    this.listing.presentToast(orders.length ? 'Removed bill and order(s)' : 'Removed bill. Could not find related orders');
  }

  toggleMultiClearMode() {
    this.clearMode = false;
    this.multiClearMode = true;
  }

  endMultiClearMode() {
    this.multiClearMode = false;
    this.ticked.clear();
  }

  toggleTick({ id }: HistoryRow) {
    // `delete` returns true if the id was there, so one call both tests and unticks.
    if (!this.ticked.delete(id)) this.ticked.add(id);
  }

  /** Never a row that a filter has hidden since it was ticked. */
  async multiClear() {
    if (!(await this.passesLock())) return;
    // Must come before `endMultiClearMode`, which empties `ticked`. Bills that are void already,
    // with status -1, are left out.
    const rows = this.listing.shown.map(({ row }) => row).filter(row => this.ticked.has(row.id) && row.status === 0);
    this.endMultiClearMode();
    return this.clear(...rows);
  }

  /** With its orders. */
  async removeondb(row: HistoryRow) {
    if (!this.gv.user?.admin && !this.mayVoid) return;
    if (!(await this.agrees({ header: 'Are you sure you want to remove this bill completely?' }))) return;
    const orders = await this.voids.find(ordersOn(row.billdata), row.id);
    await this.deleteBill(row, ...orders.map(({ orderkey }) => orderPath(orderkey)));
  }

  /**
   * Deletes the bill and its cash-outs but, unlike `removeondb`, leaves the orders.
   */
  async ducplicate_adminremove(row: HistoryRow) {
    if (await this.agrees({ header: 'Are you sure to remove this bill?', subHeader: row.orderno })) await this.deleteBill(row);
  }

  private async agrees(question: { header: string; subHeader?: string; message?: string; ok?: string }) {
    // A failed passcode ends it before the question appears. `question` is spread last, so an `ok`
    // such as 'Remove' replaces the default.
    return (await this.passesLock()) && askOnce(this.held, 'remove', () => this.messages.confirm({ ok: 'Yes, remove', ...question }));
  }

  /** As "Clear and Void" at the checkout, it asks owners too. */
  private async passesLock() {
    const { codes, shopdata, tries } = this.authdata;
    // The code for clearing goes before the management one, and the header names whichever is
    // used.
    const code = codes?.password_clearbill || codes?.password_manage;
    // With the lock on, nothing is asked only if the codes are loaded and hold neither password.
    // While `codes` is missing, the prompt still comes.
    if (!shopdata?.lockClearRemoveBill || (codes && !code)) return true;
    const header = `Enter Password for ${codes?.password_clearbill ? 'Clear and Void' : 'Management'}`;
    const ask = () => askPasscode(this.messages, { header, code, tries });
    return !!(await askOnce(this.held, 'remove', ask));
  }

  private async deleteBill({ id, billdata }: HistoryRow, ...orders: ReturnType<typeof orderPath>[]) {
    try {
      await this.db.batch(writes => {
        // A void bill is stored under a changed shop key, so its cash-outs are looked up by the
        // plain one.
        const cashOuts = cashOutsGone(plainShopkey(billdata.shopkey), billdata.data);
        for (const path of [billPath(id), ...orders, ...cashOuts]) writes.delete(path);
      });
    } catch (error) {
      return tellFailure(this.messages, 'The bill was not deleted.', error);
    }
    this.listing.presentToast('Deleted.');
  }
}
