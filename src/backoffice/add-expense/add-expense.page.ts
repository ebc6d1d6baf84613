/*
 * Holds the form for one expense, which it either files as new or updates, along with the groups
 * and suppliers to pick from. Both lists arrive as subscriptions, and the suppliers are narrowed
 * to the chosen group. The values on the form pass through entered() on their way to the service,
 * and save() checks them, blocks a second save and closes the page on success. Changes to groups
 * and suppliers are written at once, independent of the expense. Failures of these writes end in
 * change(), which tells the person and keeps the page open.
 */
import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { GlobalVarService } from '#app';
import { Held, type WriteOutcome } from '#platform';
import type { ExpenseGroup, ExpenseSupplier } from '#records/expenses';
import { askOnce, Dialogs, type Inputs, Messages, type Question, tellFailure, tellIfQueued } from '#ui';
import { UiModule } from '#ui/controls';
import { datepickerModal, isoDate } from '#ui/datepicker';
import type { ListedExpense } from '../expense-sums';
import { ExpenseService, goesWith, type Listed } from '../expense.service';
import { homeWithoutShop } from '../shop-needed';

/** Adds or edits an expense, and keeps the lists of groups and suppliers. */
@Component({
  selector: 'app-add-expense',
  imports: [UiModule],
  templateUrl: './add-expense.page.html',
  styleUrl: './add-expense.page.scss',
})
export class AddExpensePage implements OnInit {
  declare readonly opensWith: Inputs<AddExpensePage, never, 'docId' | 'expense' | 'start' | 'isToday'>;
  docId?: string;
  /** The one to edit. It is never changed here. */
  expense?: ListedExpense;
  /** The day that the list shows, under which a new expense is filed. */
  start?: Date;
  isToday = true;

  date = new Date();
  group = '';
  supplier = '';
  paidBy = '';
  paidDate = new Date();
  /** Until then the picker shows its placeholder. */
  hasPaidDate = false;
  amount?: number | null;
  gst?: number | '' | null;
  note = '';
  uploading = false;

  readonly paidList = ['UNPAID', 'CASH', 'B/T', 'CHQ'];
  groups: Listed<ExpenseGroup>[] = [];
  /** Those on show. */
  suppliers: Listed<ExpenseSupplier>[] = [];
  /**
   * The full list is kept, so that another group can be shown without asking the service again.
   */
  private allSuppliers: Listed<ExpenseSupplier>[] = [];
  /**
   * The group last narrowed to. It is remembered because the supplier list can arrive or change
   * afterwards and has to be narrowed again.
   */
  private narrowedTo = '';
  private readonly held = new Held(inject(DestroyRef));

  constructor(
    readonly gv: GlobalVarService,
    private readonly expenseService: ExpenseService,
    private readonly dialogs: Dialogs,
    private readonly messages: Messages,
  ) {
    homeWithoutShop(this.held);
  }

  ngOnInit() {
    const { expenseService, held, expense, start } = this;
    held.open('groups', () => expenseService.getExpenseGroup().subscribe(groups => (this.groups = groups)));
    held.open('suppliers', () =>
      expenseService.getSupplier().subscribe(suppliers => {
        this.allSuppliers = suppliers;
        this.getSupplierForGroup(this.narrowedTo);
      }),
    );
    // An existing expense fills the form. A new one for another day takes that day but keeps the
    // present time: with 3 March on show at 14:20, it is filed under 3 March, 14:20.
    if (expense) {
      // Without a paid date the picker's starting day stays today, and hasPaidDate remains false
      // to tell the two apart.
      const { createdDate: date, group, supplier, paidBy, paidDate = this.paidDate, amount, gst, note = '' } = expense;
      Object.assign(this, { date, group, supplier, paidBy, paidDate, amount, gst, note, hasPaidDate: !!expense.paidDate });
    } else if (start && !this.isToday) this.date.setFullYear(start.getFullYear(), start.getMonth(), start.getDate());
  }

  close(role = 'cancel') {
    return this.dialogs.leave(this, '/expense-manage', undefined, role);
  }

  addExpense() {
    return this.save(() => this.expenseService.addExpense({ ...this.entered(), createdDate: this.date, createdBy: this.author() }));
  }

  /** Writes only what was changed here, so another device's edit of the same expense stays. */
  updateExpense() {
    // An expense may lack gst or note, while entered() gives '' for an empty one. These defaults
    // make the two equal, so an untouched field is not written.
    const before: Record<string, unknown> = { gst: '', note: '', ...this.expense };
    // Dates are compared as objects, so a newly picked paid date counts as changed even if it is
    // the same day.
    const changed = Object.entries(this.entered()).filter(([field, value]) => value !== before[field]);
    const changes = { ...Object.fromEntries(changed), modifiedDate: new Date(), modifiedBy: this.author() };
    return this.save(() => this.expenseService.updateExpense(this.docId!, changes, this.entered()));
  }

  /** What is missing, if anything. */
  verifyPostable(): string | undefined {
    // Names the first gap in this order. A text of spaces counts as missing.
    const missing = (['group', 'supplier', 'paidBy'] as const).find(field => !this[field]?.trim());
    if (missing) return `${missing} is required`;
    // An unpaid expense may wait for its amount. The test is for null or undefined, so an amount
    // of 0 is accepted.
    return this.amount == null && this.paidBy !== 'UNPAID' ? 'amount is required' : undefined;
  }

  async pickPaidDate() {
    const now = new Date();
    // Days up to the end of next year can be picked: during 2025 that is 2025 + 1, so 2026-12-31.
    const range = { shown: isoDate(this.paidDate), today: isoDate(now), latest: `${now.getFullYear() + 1}-12-31` };
    const { data } = await this.dialogs.open(this.held, datepickerModal, range);
    // Noon makes this local time. A bare date would be read as midnight UTC, which is still the
    // day before in zones west of it.
    if (data) this.dateChange(new Date(`${data}T12:00`));
  }

  dateChange(picked: Date) {
    this.paidDate = picked;
    this.hasPaidDate = true;
  }

  numberInputOnWheelPreventChange(event: Event) {
    // A focused number field can change its value when the wheel turns over it, so the focus is
    // taken away.
    (event.target as HTMLElement).blur();
    event.stopPropagation();
  }

  doQuickGroup(name: string) {
    this.group = name;
    this.getSupplierForGroup(name);
  }

  getSupplierForGroup(group: string) {
    this.narrowedTo = group;
    this.suppliers = this.allSuppliers.filter(supplier => goesWith(supplier, group));
  }

  async addNewGroup() {
    const { group } = this;
    // Blank names and exact duplicates are passed over silently; a difference in case makes
    // another group.
    if (!group.trim() || this.groups.some(({ name }) => name === group)) return;
    await this.change('The group was not added.', () => this.expenseService.addExpenseGroup(group));
  }

  async removeGroup(group: Listed<ExpenseGroup>) {
    if (await this.ask(() => this.messages.confirm({ header: 'Delete Group', message: group.name, ok: 'Delete' })))
      await this.change('The group was not deleted.', () => this.expenseService.removeGroup(group));
  }

  doQuickSupplier(name: string) {
    this.supplier = name;
  }

  async addNewSupplier() {
    const { supplier, group } = this;
    // Compared with the suppliers on show, so one that is hidden by the chosen group does not
    // count as a duplicate.
    if (!supplier.trim() || this.suppliers.some(({ name }) => name === supplier)) return;
    await this.change('The supplier was not added.', () => this.expenseService.addSupplier(supplier, group));
  }

  async removeSupplier(supplier: Listed<ExpenseSupplier>) {
    const message = supplier.belongGroup ? `${supplier.name}\nfor ${supplier.belongGroup}` : supplier.name;
    if (await this.ask(() => this.messages.confirm({ header: 'Delete Supplier', message, ok: 'Confirm' })))
      await this.change('The supplier was not deleted.', () => this.expenseService.removeSupplier(supplier));
  }

  editSupplier(supplier: Listed<ExpenseSupplier>) {
    // A supplier tied to a group can be released from it; one without a group can be given one.
    return supplier.belongGroup ? this.modifyBelongGroup(supplier) : this.setBelongGroup(supplier);
  }

  private async modifyBelongGroup({ id, name, belongGroup }: Listed<ExpenseSupplier>) {
    const message = `Release from ${belongGroup} group.\nReleasing the group allows the supplier to be selected with all groups.`;
    if (await this.ask(() => this.messages.confirm({ header: name, message, ok: 'Release' })))
      await this.change('The supplier was not released.', () => this.expenseService.releaseBelongGroup(id));
  }

  private async setBelongGroup({ id, name }: Listed<ExpenseSupplier>) {
    const options = this.groups.map(group => ({ label: group.name, value: group.name }));
    const message = 'Please select a group to include this supplier';
    const group = await this.ask(() => this.messages.choose({ header: name, message, options, ok: 'Confirm' }));
    // No answer means no change.
    if (group) await this.change('The supplier was not changed.', () => this.expenseService.setBelongGroup(id, group));
  }

  private entered() {
    const { group, supplier, paidBy, paidDate, amount } = this;
    // The form can hold null or undefined here, for example after a field is cleared. Both are
    // stored as an empty text.
    return { group, supplier, paidBy, paidDate, amount, gst: this.gst || ('' as const), note: this.note || '' };
  }

  private author() {
    return { name: this.gv.user?.name ?? '', uid: this.gv.user?.uid ?? '' };
  }

  private async save(write: () => Promise<WriteOutcome>) {
    // A second tap while the first save is running does nothing.
    if (this.uploading) return;
    const message = this.verifyPostable();
    if (message) {
      await this.ask(() => this.messages.alert({ message }));
      return;
    }
    this.uploading = true;
    // After a successful save uploading stays true, so the form cannot be sent again while it
    // closes. A failure frees it for another try.
    if (await this.change('The expense was not saved.', async () => tellIfQueued(this.messages, await write()))) await this.close('save');
    else this.uploading = false;
  }

  /**
   * Turns a thrown error into a message and false, so callers can go on or stop on the result.
   */
  private async change(whatFailed: string, write: () => Promise<unknown>): Promise<boolean> {
    try {
      await write();
      return true;
    } catch (error) {
      tellFailure(this.messages, whatFailed, error);
      return false;
    }
  }

  /**
   * The page's questions share one name in held, whichever button asks.
   */
  private ask<Answer>(question: () => Question<Answer>) {
    return askOnce(this.held, 'question', question);
  }
}
