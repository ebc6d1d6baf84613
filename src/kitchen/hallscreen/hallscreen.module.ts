import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { HallscreenPage } from './hallscreen.page';

const routes: Routes = [
  { path: '', component: HallscreenPage },
  { path: 'viewdocket', loadChildren: () => import('../viewdocket/viewdocket.module').then(m => m.ViewdocketPageModule) },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class HallscreenPageModule {}
