/*
 * Shows the applicants' page at whatever address the parent routes give this module.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ApplicantPage } from './applicant.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ApplicantPage }])] })
export class ApplicantPageModule {}
