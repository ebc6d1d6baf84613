import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { SmsPage } from './sms.page';

const routes: Routes = [
  { path: '', component: SmsPage },
  { path: 'extract-data', loadChildren: () => import('../extract-data/extract-data.module').then(m => m.ExtractDataPageModule) },
  { path: 'guide-show0', loadChildren: () => import('../guide-show0/guide-show0.module').then(m => m.GuideShow0PageModule) },
  { path: 'guide-show1', loadChildren: () => import('../guide-show1/guide-show1.module').then(m => m.GuideShow1PageModule) },
  { path: 'credit-history', loadChildren: () => import('../credit-history/credit-history.module').then(m => m.CreditHistoryPageModule) },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class SmsPageModule {}
