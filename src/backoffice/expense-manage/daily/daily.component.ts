/*
 * Lists the expenses of one day and lets the person step between days, filter, and open the form
 * to add or edit. Changes of day or filter go through load(), which subscribes to the service for
 * the day in start. The filters themselves live in ExpenseService, so they are set there before
 * loading. The running day supplies the current date, and the view moves along with it if it was
 * showing today.
 */
import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { repeat } from 'ionicons/icons';
import { Held } from '#platform';
import { addDays, isSameDay, midnightOf } from '#records';
import type { ExpenseGroup, ExpenseSupplier } from '#records/expenses';
import { askOnce, Dialogs, Messages, modal, useIcons } from '#ui';
import { RunningDay } from '#ui/clock';
import { UiModule } from '#ui/controls';
import { DateBarComponent } from '../../date-bar.component';
import type { DailyExpenses, ListedExpense } from '../../expense-sums';
import { ExpenseService, FILTER_FIELDS, type FilterKind, goesWith } from '../../expense.service';

useIcons({ repeat });

const expenseModal = modal(() => import('../../add-expense/add-expense.page').then(m => m.AddExpensePage), { cssClass: 'panel_modal' });

/**
 * The value is what the filter compares and the text is what people read: 'B/T' appears as Bank
 * Transfer.
 */
const PAID_BY = [
  { text: 'UNPAID', value: 'UNPAID' },
  { text: 'CASH', value: 'CASH' },
  { text: 'Bank Transfer', value: 'B/T' },
  { text: 'Cheque', value: 'CHQ' },
];

const CHOOSERS = [
  { kind: 'group', placeholder: 'Group', header: 'Group' },
  { kind: 'supplier', placeholder: 'Supplier', header: 'Supplier' },
  { kind: 'paid', placeholder: 'Paid', header: 'Paid By' },
] as const;

/** One day's expenses, with filters and totals. */
@Component({
  selector: 'app-daily',
  imports: [UiModule, DateBarComponent],
  templateUrl: './daily.component.html',
  styleUrl: './daily.component.scss',
})
export class DailyComponent implements OnInit {
  private readonly expenseService = inject(ExpenseService);
  private readonly dialogs = inject(Dialogs);
  private readonly messages = inject(Messages);
  private readonly runningDay = inject(RunningDay);

  today = new Date();
  /**
   * Begins equal to today, so that dayBegan() finds the view on today and loads it.
   */
  start = this.today;
  dateView: 'time' | 'date' = 'time';
  isLoading = true;
  daily?: DailyExpenses;

  readonly choosers = CHOOSERS;
  private groups: ExpenseGroup[] = [];
  private suppliers: ExpenseSupplier[] = [];
  private readonly held = new Held(inject(DestroyRef));

  get isToday() {
    return isSameDay(this.start, this.today);
  }

  ngOnInit() {
    const { expenseService, held } = this;
    // The service can still hold filters from an earlier visit, so they are cleared before the
    // first load.
    for (const { kind } of CHOOSERS) expenseService.setFilter(kind, '');
    held.open('groups', () => expenseService.getExpenseGroup().subscribe(groups => (this.groups = groups)));
    held.open('suppliers', () => expenseService.getSupplier().subscribe(suppliers => (this.suppliers = suppliers)));
    // Nothing else in ngOnInit loads expenses; the first list comes through dayBegan().
    held.open('today', () => this.runningDay.follow(0, ({ start }) => this.dayBegan(start)));
  }

  prevDay() {
    this.load(addDays(midnightOf(this.start), -1));
  }

  nextDay() {
    this.load(addDays(midnightOf(this.start), 1));
  }

  toggleDateView() {
    this.dateView = this.dateView === 'time' ? 'date' : 'time';
  }

  /** What a chooser shows; the empty text while it filters nothing. */
  chosen(kind: FilterKind): string {
    const value = this.expenseService[FILTER_FIELDS[kind]];
    // Falls back to the raw value for groups and suppliers, and to the empty text when no filter
    // is set.
    return (kind === 'paid' && PAID_BY.find(way => way.value === value)?.text) || value;
  }

  async choose({ kind, header }: (typeof CHOOSERS)[number]) {
    // Deselect is offered only while this filter is in use, and its empty value is what clears it.
    const buttons = [...this.loadFilter(kind), ...(this.chosen(kind) ? [{ text: 'Deselect', value: '' }] : []), 'Cancel'];
    const value = await askOnce(this.held, 'filter', () => this.messages.sheet({ header, buttons }));
    // Compared with undefined because the empty text is a real answer: it clears the filter, while
    // undefined leaves it alone.
    if (value !== undefined) this.changeFilter(kind, value);
  }

  changeFilter(kind: FilterKind, value: string) {
    this.expenseService.setFilter(kind, value);
    this.load(this.start);
  }

  addExpense() {
    return this.dialogs.open(this.held, expenseModal, { start: this.start, isToday: this.isToday });
  }

  modifyExpense(expense: ListedExpense) {
    return this.dialogs.open(this.held, expenseModal, { docId: expense.id, expense });
  }

  closeForm() {
    this.dialogs.dismiss(this.held, expenseModal);
  }

  /** Whoever looks at today goes on with the next day. */
  private dayBegan(today: Date) {
    // Has to be read before today changes. With 4 March on show as today, the start of 5 March
    // loads the 5th; somebody looking at 2 March stays there.
    const wasToday = this.isToday;
    this.today = today;
    if (wasToday) this.load(today);
  }

  private loadFilter(kind: FilterKind) {
    if (kind === 'paid') return PAID_BY;
    // A chosen group limits the suppliers on offer to those that go with it.
    const entries = kind === 'group' ? this.groups : this.suppliers.filter(supplier => goesWith(supplier, this.expenseService.filterGroup));
    // The same name can occur more than once, for example for two groups, but is offered once.
    return [...new Set(entries.map(({ name }) => name))].map(name => ({ text: name, value: name }));
  }

  private load(day: Date) {
    this.start = day;
    this.isLoading = true;
    // Held under one name for whichever day is on show. isLoading stays true until the first
    // result arrives, and later results replace the list in place.
    this.held.open('expenses', () =>
      this.expenseService.getExpense(day).subscribe(daily => {
        this.daily = daily;
        this.isLoading = false;
      }),
    );
  }
}
