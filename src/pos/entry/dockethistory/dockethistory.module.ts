import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

/** The history has nothing to show without the board's day and selection, so its address leads there. */
@NgModule({ imports: [RouterModule.forChild([{ path: '', pathMatch: 'full', redirectTo: '/orderrecords' }])] })
export class DockethistoryPageModule {}
