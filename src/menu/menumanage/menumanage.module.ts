/*
 * Routes the empty path, relative to where this module is mounted, to MenumanagePage.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { MenumanagePage } from './menumanage.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: MenumanagePage }])] })
export class MenumanagePageModule {}
