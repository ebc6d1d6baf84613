/*
 * Leads the empty child path to SitePage, a standalone component without declaration.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { SitePage } from './site.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: SitePage }])] })
export class SitePageModule {}
