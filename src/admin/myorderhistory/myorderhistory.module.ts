import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { placeholder } from '#app';

@NgModule({ imports: [RouterModule.forChild([placeholder('Order history')])] })
export class MyorderhistoryPageModule {}
