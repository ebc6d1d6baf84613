/*
 * Leads the empty child path to ShopLookupPage, which is standalone and needs no declaration.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ShopLookupPage } from './shop-lookup.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ShopLookupPage }])] })
export class MenuPageModule {}
