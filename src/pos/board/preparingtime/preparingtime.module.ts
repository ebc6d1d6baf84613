import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { PreparingtimePage } from './preparingtime.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: PreparingtimePage }])] })
export class PreparingtimePageModule {}
