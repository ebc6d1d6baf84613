import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { SigndriverPage } from './signdriver.page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: SigndriverPage }])] })
export class SigndriverPageModule {}
