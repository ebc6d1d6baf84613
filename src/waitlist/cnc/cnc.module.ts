import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

/** The control is about one party, which an address does not name. */
@NgModule({ imports: [RouterModule.forChild([{ path: '', pathMatch: 'full', redirectTo: '/queuesetting' }])] })
export class CncPageModule {}
