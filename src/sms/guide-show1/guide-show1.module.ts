/*
 * Makes the guide of dos and don'ts the default screen of its route.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { GuideShow1Page } from './guide-show1.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: GuideShow1Page }])] })
export class GuideShow1PageModule {}
