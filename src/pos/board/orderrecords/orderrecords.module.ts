import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { fetchedAhead } from '#app';
import { OrderrecordsPage } from './orderrecords.page';

const routes: Routes = [
  { path: '', component: OrderrecordsPage },
  {
    path: 'preparingtime',
    data: fetchedAhead,
    loadChildren: () => import('../preparingtime/preparingtime.module').then(m => m.PreparingtimePageModule),
  },
  { path: 'saleresult', loadChildren: () => import('../../../reports/saleresult/saleresult.module').then(m => m.SaleresultPageModule) },
  { path: 'summary', loadChildren: () => import('../../../reports/summary/summary.module').then(m => m.SummaryPageModule) },
  { path: 'printpreview', loadChildren: () => import('../printpreview/printpreview.module').then(m => m.PrintpreviewPageModule) },
  {
    path: 'addorder',
    data: fetchedAhead,
    loadChildren: () => import('../../entry/addorder/addorder.module').then(m => m.AddorderPageModule),
  },
  {
    path: 'payatshop',
    data: fetchedAhead,
    loadChildren: () => import('../../payment/payatshop/payatshop.module').then(m => m.PayatshopPageModule),
  },
  {
    path: 'discount',
    data: fetchedAhead,
    loadChildren: () => import('../../payment/discount/discount.module').then(m => m.DiscountPageModule),
  },
  {
    path: 'paycard',
    data: fetchedAhead,
    loadChildren: () => import('../../payment/paycard/paycard.module').then(m => m.PaycardPageModule),
  },
  {
    path: 'paydone',
    data: fetchedAhead,
    loadChildren: () => import('../../payment/paydone/paydone.module').then(m => m.PaydonePageModule),
  },
  {
    path: 'tablenumber',
    data: fetchedAhead,
    loadChildren: () => import('../../entry/tablenumber/tablenumber.module').then(m => m.TablenumberPageModule),
  },
  { path: 'history', loadChildren: () => import('../../payment/history/history.module').then(m => m.HistoryPageModule) },
  {
    path: 'addplate',
    data: fetchedAhead,
    loadChildren: () => import('../../payment/addplate/addplate.module').then(m => m.AddplatePageModule),
  },
  { path: 'cashup', loadChildren: () => import('../../../reports/cashup/cashup.module').then(m => m.CashupPageModule) },
  {
    path: 'newordernoti',
    data: fetchedAhead,
    loadChildren: () => import('../newordernoti/newordernoti.module').then(m => m.NewordernotiPageModule),
  },
  {
    path: 'dockethistory',
    loadChildren: () => import('../../entry/dockethistory/dockethistory.module').then(m => m.DockethistoryPageModule),
  },
  {
    path: 'table-timer-option',
    loadChildren: () => import('../../entry/table-timer-option/table-timer-option.module').then(m => m.TableTimerOptionPageModule),
  },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class OrderrecordsPageModule {}
