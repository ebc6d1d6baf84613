import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { HomePage } from './home.page';

const routes: Routes = [
  { path: '', component: HomePage },
  { path: 'list', loadChildren: () => import('../../ordering/discovery/list/list.module').then(m => m.ListPageModule) },
  { path: 'tips', loadChildren: () => import('../../delivery/tips/tips.module').then(m => m.TipsPageModule) },
  {
    path: 'loyalty-guide',
    loadChildren: () => import('../../rewards/loyalty-guide/loyalty-guide.module').then(m => m.LoyaltyGuidePageModule),
  },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class HomePageModule {}
