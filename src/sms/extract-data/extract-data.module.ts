import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

/** The extraction works on what the SMS page hands it, so its own address leads there. */
@NgModule({ imports: [RouterModule.forChild([{ path: '', pathMatch: 'full', redirectTo: '/sms' }])] })
export class ExtractDataPageModule {}
