import { collectionPath } from '../paths';
import type { Stamp } from '../stamp';

interface Author {
  name: string;
  uid: string;
}

/** It names its group and its supplier, which may have been deleted since. */
export interface Expense {
  group: string;
  supplier: string;
  /** "UNPAID", "CASH", "B/T" (bank transfer), "CHQ", or whatever was typed. */
  paidBy: string;
  paidDate?: Stamp;
  /** Only an unpaid one may have none. */
  amount?: number | null;
  /** As typed, never computed. */
  gst?: number | '';
  note?: string;
  /** By the device's clock. It files the expense under a day. */
  createdDate: Stamp;
  createdBy?: Author;
  modifiedDate?: Stamp;
  modifiedBy?: Author;
  /** Stored by an edit. */
  id?: string;
}
export const expensesPath = (shopkey: string) => collectionPath<Expense>('list', shopkey, 'expense');

export interface ExpenseGroup {
  name: string;
  createdDate?: Stamp;
}
export const expenseGroupsPath = (shopkey: string) => collectionPath<ExpenseGroup>('list', shopkey, 'expenseGroup');

export interface ExpenseSupplier extends ExpenseGroup {
  /** A group's name; empty for a supplier that goes with every group. */
  belongGroup?: string;
}
export const expenseSuppliersPath = (shopkey: string) => collectionPath<ExpenseSupplier>('list', shopkey, 'expenseSupplier');
