import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ViewdocketPage } from './viewdocket.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ViewdocketPage }])] })
export class ViewdocketPageModule {}
