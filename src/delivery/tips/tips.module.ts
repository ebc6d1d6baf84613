import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

/** Feedback needs an order, which only a card of the home page can give. */
@NgModule({ imports: [RouterModule.forChild([{ path: '', pathMatch: 'full', redirectTo: '/home' }])] })
export class TipsPageModule {}
