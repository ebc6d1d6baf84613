import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { placeholder } from '../placeholder/placeholder';

@NgModule({ imports: [RouterModule.forChild([placeholder('Sign in')])] })
export class SigninPageModule {}
