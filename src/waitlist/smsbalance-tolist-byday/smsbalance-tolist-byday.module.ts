import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

/** The list is about one day, which an address does not name. */
@NgModule({ imports: [RouterModule.forChild([{ path: '', pathMatch: 'full', redirectTo: '/queuesetting' }])] })
export class SmsbalanceTolistBydayPageModule {}
