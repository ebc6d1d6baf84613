import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { PrintpreviewPage } from './printpreview.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: PrintpreviewPage }])] })
export class PrintpreviewPageModule {}
