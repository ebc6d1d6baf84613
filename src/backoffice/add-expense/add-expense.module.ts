/*
 * Serves the add-expense page at the empty path below its parent route.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AddExpensePage } from './add-expense.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: AddExpensePage }])] })
export class AddExpensePageModule {}
