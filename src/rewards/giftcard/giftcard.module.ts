/*
 * Routes the gift card area's empty child path set to a placeholder titled "Gift cards".
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { placeholder } from '#app';

@NgModule({ imports: [RouterModule.forChild([placeholder('Gift cards')])] })
export class GiftcardPageModule {}
