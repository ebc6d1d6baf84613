import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AddplatePage } from './addplate.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: AddplatePage }])] })
export class AddplatePageModule {}
