import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { placeholder } from '#app';

const routes: Routes = [
  placeholder('Shop members'),
  { path: 'reorder-member', loadChildren: () => import('../reorder-member/reorder-member.module').then(m => m.ReorderMemberPageModule) },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class ShopmemberPageModule {}
