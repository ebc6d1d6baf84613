/*
 * Routes the empty path to the expense book page, and loads the add-expense module only when its
 * child path is opened.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { ExpenseManagePage } from './expense-manage.page';

const routes: Routes = [
  { path: '', component: ExpenseManagePage },
  { path: 'add-expense', loadChildren: () => import('../add-expense/add-expense.module').then(m => m.AddExpensePageModule) },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class ExpenseManagePageModule {}
