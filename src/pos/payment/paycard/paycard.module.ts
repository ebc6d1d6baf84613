import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

/** The page needs the bill that it pays, which an address cannot bring. */
@NgModule({ imports: [RouterModule.forChild([{ path: '', pathMatch: 'full', redirectTo: '/orderrecords' }])] })
export class PaycardPageModule {}
