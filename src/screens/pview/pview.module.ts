import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { PviewPage } from './pview.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: PviewPage }])] })
export class PviewPageModule {}
