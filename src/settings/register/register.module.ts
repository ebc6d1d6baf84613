/*
 * Shows the settings hub at the empty path and fetches the `shopmember` and `printconfig` modules
 * by dynamic import, so their code loads only once somebody navigates to them.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { RegisterPage } from './register.page';

const routes: Routes = [
  { path: '', component: RegisterPage },
  { path: 'shopmember', loadChildren: () => import('../../admin/shopmember/shopmember.module').then(m => m.ShopmemberPageModule) },
  {
    path: 'printconfig',
    loadChildren: () => import('../../printing/printconfig/printconfig.module').then(m => m.PrintconfigPageModule),
  },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class RegisterPageModule {}
