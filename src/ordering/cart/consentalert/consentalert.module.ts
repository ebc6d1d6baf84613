import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ConsentalertPage } from './consentalert.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ConsentalertPage }])] })
export class ConsentalertPageModule {}
