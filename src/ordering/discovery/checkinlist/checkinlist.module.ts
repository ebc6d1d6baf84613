import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CheckinlistPage } from './checkinlist.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: CheckinlistPage }])] })
export class CheckinlistPageModule {}
