import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { KdsPage } from './kds.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: KdsPage }])] })
export class KdsPageModule {}
