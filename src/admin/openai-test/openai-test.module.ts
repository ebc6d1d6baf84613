/*
 * Makes the translator trial the root of whichever route loads this module.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { OpenaiTestPage } from './openai-test.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: OpenaiTestPage }])] })
export class OpenaiTestPageModule {}
