import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

/** The view is about a registration, which an address does not name. */
@NgModule({ imports: [RouterModule.forChild([{ path: '', pathMatch: 'full', redirectTo: '/queue' }])] })
export class TimeoutPageModule {}
