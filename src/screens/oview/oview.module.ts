import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { OviewPage } from './oview.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: OviewPage }])] })
export class OviewPageModule {}
