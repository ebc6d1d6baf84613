import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CustomerscreenPage } from './customerscreen.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: CustomerscreenPage }])] })
export class CustomerscreenPageModule {}
