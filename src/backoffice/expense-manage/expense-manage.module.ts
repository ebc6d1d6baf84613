import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { placeholder } from '#app';

const routes: Routes = [
  placeholder('Expenses'),
  { path: 'add-expense', loadChildren: () => import('../add-expense/add-expense.module').then(m => m.AddExpensePageModule) },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class ExpenseManagePageModule {}
