/*
 * Makes the account page the root of whichever route loads this module.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { MyaccountPage } from './myaccount.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: MyaccountPage }])] })
export class MyaccountPageModule {}
