/*
 * Shows the partner page at the empty path below this module's own route.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { BecomepartnerPage } from './becomepartner.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: BecomepartnerPage }])] })
export class BecomepartnerPageModule {}
