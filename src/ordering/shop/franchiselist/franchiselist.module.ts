/*
 * Redirects the popover's own route to its shop page, without naming a tab.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { backToShop } from '../back-to-shop';

@NgModule({ imports: [RouterModule.forChild([backToShop()])] })
export class FranchiselistPageModule {}
