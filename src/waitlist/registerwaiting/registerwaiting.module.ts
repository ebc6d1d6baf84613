/*
 * Wraps the registration sketch in a module whose empty child route shows it.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { RegisterwaitingPage } from './registerwaiting.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: RegisterwaitingPage }])] })
export class RegisterwaitingPageModule {}
