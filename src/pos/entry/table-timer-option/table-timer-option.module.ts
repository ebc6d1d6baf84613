import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

/** The dialog has nothing to show without the board's options, so its address leads there. */
@NgModule({ imports: [RouterModule.forChild([{ path: '', pathMatch: 'full', redirectTo: '/orderrecords' }])] })
export class TableTimerOptionPageModule {}
