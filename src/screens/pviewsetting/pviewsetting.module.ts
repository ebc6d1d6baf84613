import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { PviewsettingPage } from './pviewsetting.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: PviewsettingPage }])] })
export class PviewsettingPageModule {}
