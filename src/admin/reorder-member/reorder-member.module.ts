/*
 * Makes the member ordering page the root of whichever route loads this module.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ReorderMemberPage } from './reorder-member.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ReorderMemberPage }])] })
export class ReorderMemberPageModule {}
