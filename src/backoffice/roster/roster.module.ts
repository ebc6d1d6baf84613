/*
 * Puts `RosterPage` at the empty path below wherever this module is mounted.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { RosterPage } from './roster.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: RosterPage }])] })
export class RosterPageModule {}
