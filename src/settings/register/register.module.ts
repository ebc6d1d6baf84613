import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { placeholder } from '#app';

const routes: Routes = [
  placeholder('Shop settings'),
  { path: 'shopmember', loadChildren: () => import('../../admin/shopmember/shopmember.module').then(m => m.ShopmemberPageModule) },
  { path: 'printconfig', loadChildren: () => import('../../printing/printconfig/printconfig.module').then(m => m.PrintconfigPageModule) },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class RegisterPageModule {}
