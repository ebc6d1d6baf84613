/*
 * Offers the shop's expenses, groups and suppliers as live lists, and writes changes to them. The
 * live lists pass through `follow`, which waits for a shop key and starts a new query when the key
 * changes; the documents are then mapped to entries, totals or weekly sums. Writes read the key
 * from the user at the moment of the call and fail without one. Saving an expense also starts
 * adding its group and supplier to the choices. The filter fields are shared by whatever injects
 * this service, and act on `getExpense` only.
 */
import { inject, Injectable } from '@angular/core';
import { distinctUntilChanged, filter, map, Observable, switchMap } from 'rxjs';
import { AuthDataService, GlobalVarService } from '#app';
import { Database, type Doc, keepWatching, serverTime } from '#platform';
import { addDays, type Changes, type CollectionPath, docIn, midnightOf, type Plain, type Query, toDate } from '#records';
import {
  type Expense,
  type ExpenseGroup,
  expenseGroupsPath,
  expensesPath,
  type ExpenseSupplier,
  expenseSuppliersPath,
} from '#records/expenses';
import { type DailyExpenses, dailyExpenses, listed, type ListedExpense, type WeeklyExpenseSums, weeklySums } from './expense-sums';

export type Listed<Entry> = Entry & { id: string };
export type FilterKind = 'group' | 'supplier' | 'paid';

/**
 * `as const` keeps the field names literal, so that `setFilter` can assign through them with type
 * checking.
 */
export const FILTER_FIELDS = { group: 'filterGroup', supplier: 'filterSupplier', paid: 'filterPaid' } as const;

/**
 * An entry without a date counts as 0 and so comes first.
 */
const oldestFirst = <Entry extends ExpenseGroup>(docs: Doc<Entry>[]): Listed<Entry>[] =>
  docs.map(({ id, data }) => ({ ...data, id })).sort((a, b) => +(toDate(a.createdDate) ?? 0) - +(toDate(b.createdDate) ?? 0));

/**
 * Open on both sides: with no group chosen every supplier fits, and a supplier without a
 * `belongGroup` fits every group.
 */
export const goesWith = ({ belongGroup }: ExpenseSupplier, group: string) => !group || !belongGroup || belongGroup === group;

/** The expense book of the user's current shop. Its lists are live, and wait until the session knows that shop. */
@Injectable({ providedIn: 'root' })
export class ExpenseService {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly authdata = inject(AuthDataService);

  /** The empty text filters nothing. */
  filterGroup = '';
  filterSupplier = '';
  filterPaid = '';

  private get shopkey(): string {
    const shopkey = this.gv.user?.shopkey;
    if (!shopkey) throw new Error('Nobody with a shop is signed in.');
    return shopkey;
  }

  /** The end itself lies outside. Without one it is the whole calendar day of `start`. */
  setStartEnd(start = new Date(), end?: Date) {
    // A start of 15:00 on 1 March alone gives midnight on 1 March to midnight on 2 March. With an
    // end, both dates are used as they are.
    return end ? { start, end } : { start: midnightOf(start), end: addDays(midnightOf(start), 1) };
  }

  setFilter(kind: FilterKind, value: string) {
    // This emits nothing by itself. A running `getExpense` applies the new value when its next
    // list arrives.
    this[FILTER_FIELDS[kind]] = value;
  }

  getExpense(day?: Date): Observable<DailyExpenses> {
    const fits = (wanted: string, value: string) => !wanted || wanted === value;
    const passes = ({ group, supplier, paidBy }: ListedExpense) =>
      fits(this.filterGroup, group) && fits(this.filterSupplier, supplier) && fits(this.filterPaid, paidBy);
    // The filter runs before the totals, so these cover only the expenses that are listed.
    return this.initShopExpenseRef(day).pipe(map(expenses => dailyExpenses(expenses.filter(passes))));
  }

  getWeekly(start: Date, end: Date): Observable<WeeklyExpenseSums> {
    return this.initShopExpenseRef(start, end).pipe(map(weeklySums));
  }

  getExpenseGroup(): Observable<Listed<ExpenseGroup>[]> {
    return this.follow(shopkey => ({ collection: expenseGroupsPath(shopkey) })).pipe(map(oldestFirst));
  }

  getSupplier(): Observable<Listed<ExpenseSupplier>[]> {
    return this.follow(shopkey => ({ collection: expenseSuppliersPath(shopkey) })).pipe(map(oldestFirst));
  }

  async addExpense(expense: Plain<Expense>) {
    const { outcome } = await this.db.add(expensesPath(this.shopkey), expense);
    // Reached only if the write did not throw, so a failed expense leaves no new names among the
    // choices.
    this.ensureListed(expense);
    return outcome;
  }

  async updateExpense(id: string, changes: Changes<Expense>, names: Pick<Expense, 'group' | 'supplier'>) {
    // The id is stored in the document as well as in its path.
    const outcome = await this.db.update(docIn(expensesPath(this.shopkey), id), { ...changes, id });
    this.ensureListed(names);
    return outcome;
  }

  addExpenseGroup(name: string) {
    return this.db.add(expenseGroupsPath(this.shopkey), { name, createdDate: serverTime() });
  }

  removeGroup({ id }: Listed<ExpenseGroup>) {
    return this.db.delete(docIn(expenseGroupsPath(this.shopkey), id));
  }

  addSupplier(name: string, belongGroup = '') {
    return this.db.add(expenseSuppliersPath(this.shopkey), { name, belongGroup, createdDate: serverTime() });
  }

  setBelongGroup(id: string, belongGroup: string) {
    return this.db.update(docIn(expenseSuppliersPath(this.shopkey), id), { belongGroup });
  }

  releaseBelongGroup(id: string) {
    // The empty text is what `goesWith` takes as belonging to every group.
    return this.setBelongGroup(id, '');
  }

  removeSupplier({ id }: Listed<ExpenseSupplier>) {
    return this.db.delete(docIn(expenseSuppliersPath(this.shopkey), id));
  }

  /** Nobody waits for it: the expense holds the names itself. */
  private ensureListed({ group, supplier }: Pick<Expense, 'group' | 'supplier'>) {
    const ensure = async (collection: CollectionPath<ExpenseGroup>, name: string, add: () => Promise<unknown>) => {
      // Names are compared exactly, so a different spelling or case becomes a further choice.
      if (!(await this.db.currentList({ collection })).some(({ data }) => data.name === name)) await add();
    };
    // Not awaited, and caught here: a failure is logged and does not turn a saved expense into an
    // error.
    Promise.all([
      ensure(expenseGroupsPath(this.shopkey), group, () => this.addExpenseGroup(group)),
      ensure(expenseSuppliersPath(this.shopkey), supplier, () => this.addSupplier(supplier)),
    ]).catch(error => console.warn('A group or supplier was not added to the choices.', error));
  }

  private initShopExpenseRef(from?: Date, until?: Date): Observable<ListedExpense[]> {
    // With both dates missing this is today. The end is excluded by the query, so an expense at
    // exactly midnight falls into one day and not into two.
    const { start, end } = this.setStartEnd(from, until);
    return this.follow<Expense>(shopkey => ({
      collection: expensesPath(shopkey),
      where: [
        ['createdDate', '>=', start],
        ['createdDate', '<', end],
      ],
      orderBy: [['createdDate', 'desc']],
    })).pipe(map(docs => docs.map(({ id, data }) => listed(id, data))));
  }

  /** An empty list counts only from the server: without it, "no expenses" would be a guess. */
  private follow<T>(query: (shopkey: string) => Query<T>): Observable<Doc<T>[]> {
    // What `keepWatching` returns becomes the Observable's teardown, which runs on unsubscribing
    // and when `switchMap` changes shops.
    const watch = (shopkey: string) =>
      new Observable<Doc<T>[]>(listener =>
        keepWatching(this.db, query(shopkey), { next: ({ docs, fromCache }) => (docs.length || !fromCache) && listener.next(docs) }),
      );
    // A repeated key does not restart the query. A different one drops the old shop's list, so two
    // shops never mix in one stream.
    return this.authdata.shopkey$.pipe(filter(Boolean), distinctUntilChanged(), switchMap(watch));
  }
}
