/*
 * Routes the waitlist settings: the empty path shows the console page, while `cnc` and the SMS
 * balance by day bring in their own modules through dynamic imports.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { QueueSettingPage } from './setting.page';

const routes: Routes = [
  { path: '', component: QueueSettingPage },
  { path: 'cnc', loadChildren: () => import('../cnc/cnc.module').then(m => m.CncPageModule) },
  {
    path: 'smsbalance-tolist-byday',
    loadChildren: () => import('../smsbalance-tolist-byday/smsbalance-tolist-byday.module').then(m => m.SmsbalanceTolistBydayPageModule),
  },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class SettingPageModule {}
