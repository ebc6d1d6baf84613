/*
 * Shows QueuesystemPage at the empty path and fetches the three further modules only when one of
 * their addresses is visited, which keeps their code out of what this page has to load.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { QueuesystemPage } from './queuesystem.page';

const routes: Routes = [
  { path: '', component: QueuesystemPage },
  { path: 'timeout', loadChildren: () => import('../timeout/timeout.module').then(m => m.TimeoutPageModule) },
  { path: 'setting', loadChildren: () => import('../setting/setting.module').then(m => m.SettingPageModule) },
  { path: 'queueguest', loadChildren: () => import('../queueguest/queueguest.module').then(m => m.QueueguestPageModule) },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class QueuesystemPageModule {}
