import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { ClienttabletPage } from './clienttablet.page';

const routes: Routes = [
  { path: '', component: ClienttabletPage },
  { path: 'customeralert', loadChildren: () => import('../customeralert/customeralert.module').then(m => m.CustomeralertPageModule) },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class ClienttabletPageModule {}
