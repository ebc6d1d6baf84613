/*
 * Routes the empty path, relative to where this module is mounted, to MenusettingPage.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { MenusettingPage } from './menusetting.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: MenusettingPage }])] })
export class MenusettingPageModule {}
