import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { SaleresultPage } from './saleresult.page';

const routes: Routes = [
  { path: '', component: SaleresultPage },
  { path: 'cashinout', loadChildren: () => import('../cashinout/cashinout.module').then(m => m.CashinoutPageModule) },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class SaleresultPageModule {}
