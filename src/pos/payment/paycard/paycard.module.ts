import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { placeholder } from '#app';

@NgModule({ imports: [RouterModule.forChild([placeholder('Card payment')])] })
export class PaycardPageModule {}
