import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CustomeralertPage } from './customeralert.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: CustomeralertPage }])] })
export class CustomeralertPageModule {}
