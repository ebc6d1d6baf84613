import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AddmenuPage } from './addmenu.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: AddmenuPage }])] })
export class AddmenuPageModule {}
