import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { DeliveryrecordsPage } from './deliveryrecords.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: DeliveryrecordsPage }])] })
export class DeliveryrecordsPageModule {}
