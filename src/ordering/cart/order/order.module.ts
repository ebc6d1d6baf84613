import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { OrderPage } from './order.page';

const routes: Routes = [
  { path: '', component: OrderPage },
  { path: 'cart', loadChildren: () => import('../cart/cart.module').then(m => m.CartPageModule) },
  { path: 'done', loadChildren: () => import('../done/done.module').then(m => m.DonePageModule) },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class OrderPageModule {}
