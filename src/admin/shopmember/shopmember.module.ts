import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { ShopmemberPage } from './shopmember.page';

const routes: Routes = [
  { path: '', component: ShopmemberPage },
  { path: 'reorder-member', loadChildren: () => import('../reorder-member/reorder-member.module').then(m => m.ReorderMemberPageModule) },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class ShopmemberPageModule {}
