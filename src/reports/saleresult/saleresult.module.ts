import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { placeholder } from '#app';

const routes: Routes = [
  placeholder('Sales report'),
  { path: 'cashinout', loadChildren: () => import('../cashinout/cashinout.module').then(m => m.CashinoutPageModule) },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class SaleresultPageModule {}
