/*
 * Shows the contact page at the empty path below whatever route loads it.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ContactPage } from './contact.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: ContactPage }])] })
export class ContactPageModule {}
