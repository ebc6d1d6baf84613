/*
 * Makes the order history page the root of whichever route loads this module.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { MyorderhistoryPage } from './myorderhistory.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: MyorderhistoryPage }])] })
export class MyorderhistoryPageModule {}
