import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ServoraDevHomePage } from './servora-dev-home.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ServoraDevHomePage }])] })
export class ServoraDevHomePageModule {}
