import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CustomoptionPage } from './customoption.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: CustomoptionPage }])] })
export class CustomoptionPageModule {}
