/*
 * Routes the empty path, relative to where this module is mounted, to PlateitemPage.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { PlateitemPage } from './plateitem.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: PlateitemPage }])] })
export class PlateitemPageModule {}
