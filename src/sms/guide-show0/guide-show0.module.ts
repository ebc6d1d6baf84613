/*
 * Makes the guide about paid SMS marketing the default screen of its route.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { GuideShow0Page } from './guide-show0.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: GuideShow0Page }])] })
export class GuideShow0PageModule {}
