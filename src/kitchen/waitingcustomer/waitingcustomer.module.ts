import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { WaitingcustomerPage } from './waitingcustomer.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: WaitingcustomerPage }])] })
export class WaitingcustomerPageModule {}
