/*
 * Shows the EFTPOS print page at the empty path of the route that loads it.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { EftpossettingPage } from './eftpossetting.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: EftpossettingPage }])] })
export class EftpossettingPageModule {}
