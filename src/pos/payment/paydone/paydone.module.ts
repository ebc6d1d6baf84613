/*
 * Makes the confirmation page the default route of a module that a parent route can load.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { PaydonePage } from './paydone.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: PaydonePage }])] })
export class PaydonePageModule {}
