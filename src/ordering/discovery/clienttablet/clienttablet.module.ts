import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { placeholder } from '#app';

const routes: Routes = [
  placeholder('Self-order tablet'),
  { path: 'customeralert', loadChildren: () => import('../customeralert/customeralert.module').then(m => m.CustomeralertPageModule) },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class ClienttabletPageModule {}
