import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { AddshopPage } from './addshop.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: AddshopPage }])] })
export class AddshopPageModule {}
