import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { DriverPage } from './driver.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: DriverPage }])] })
export class DriverPageModule {}
