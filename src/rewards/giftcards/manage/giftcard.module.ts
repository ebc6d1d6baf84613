/*
 * Puts the gift card page at the empty path of the route that loads it.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { GiftcardPage } from './giftcard.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: GiftcardPage }])] })
export class GiftcardPageModule {}
