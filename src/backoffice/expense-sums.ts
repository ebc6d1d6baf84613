/*
 * Turns stored expenses into listed ones with converted dates, and those into a day's totals or a
 * week's sums. `listed` has to come first, because the weekday sums call `getDay` on its
 * `createdDate`.
 */
import { sumOf, toDate } from '#records';
import type { Expense } from '#records/expenses';

export type ListedExpense = Omit<Expense, 'id' | `${string}Date`> & { id: string; createdDate: Date; modifiedDate?: Date; paidDate?: Date };

export interface DailyExpenses {
  expenses: ListedExpense[];
  total: { amount: number; gst: number };
}

/** Dollars by weekday, Sunday first. */
export type ByWeekday = number[];

export interface WeeklyExpenseSums {
  /** By payment key, in ascending order. */
  paymentTypeGroups: Map<string, ByWeekday>;
  paymentTypeTotal: ByWeekday;
}

export const listed = (id: string, expense: Expense): ListedExpense => ({
  ...expense,
  id,
  createdDate: toDate(expense.createdDate),
  modifiedDate: toDate(expense.modifiedDate),
  paidDate: toDate(expense.paidDate),
});

/**
 * The amount may be stored as text or null: '2.50' counts as 2.5 and null as 0.
 */
const amountOf = ({ amount }: ListedExpense) => Number(amount);
/**
 * Whoever looks up bank rows in the map must ask for 'B_T', not for the stored 'B/T'.
 */
const keyOf = ({ paidBy }: ListedExpense) => (paidBy === 'B/T' ? 'B_T' : paidBy);

export const dailyExpenses = (expenses: ListedExpense[]): DailyExpenses => ({
  expenses,
  total: { amount: sumOf(expenses, amountOf), gst: sumOf(expenses, ({ gst }) => Number(gst)) },
});

export function weeklySums(expenses: ListedExpense[]): WeeklyExpenseSums {
  // Only the weekday is compared, so the list must not span more than seven days, or two Mondays
  // would be added together.
  const byWeekday = (list: ListedExpense[]) =>
    Array.from({ length: 7 }, (_, weekday) => sumOf(list, expense => (expense.createdDate.getDay() === weekday ? amountOf(expense) : 0)));
  const keys = [...new Set(expenses.map(keyOf))].sort();
  return {
    paymentTypeGroups: new Map(keys.map(key => [key, byWeekday(expenses.filter(expense => keyOf(expense) === key))])),
    paymentTypeTotal: byWeekday(expenses),
  };
}
