import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { NewordernotiPage } from './newordernoti.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: NewordernotiPage }])] })
export class NewordernotiPageModule {}
