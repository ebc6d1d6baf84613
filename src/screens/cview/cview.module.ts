import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CviewPage } from './cview.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: CviewPage }])] })
export class CviewPageModule {}
