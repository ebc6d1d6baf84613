import { NgModule } from '@angular/core';
import { type Route, RouterModule, type Routes } from '@angular/router';
import { fetchedAhead, toolGuard } from '#app';
import { OrderrecordsPage } from './orderrecords.page';

/** A page that taking orders, and money for them, needs also without a network. */
const ahead = (path: string, loadChildren: Route['loadChildren']): Route => ({ path, data: fetchedAhead, loadChildren });

const till: Routes = [
  { path: '', component: OrderrecordsPage },
  ahead('preparingtime', () => import('../preparingtime/preparingtime.module').then(m => m.PreparingtimePageModule)),
  { path: 'printpreview', loadChildren: () => import('../printpreview/printpreview.module').then(m => m.PrintpreviewPageModule) },
  ahead('addorder', () => import('../../entry/addorder/addorder.module').then(m => m.AddorderPageModule)),
  ahead('payatshop', () => import('../../payment/payatshop/payatshop.module').then(m => m.PayatshopPageModule)),
  ahead('discount', () => import('../../payment/discount/discount.module').then(m => m.DiscountPageModule)),
  ahead('paycard', () => import('../../payment/paycard/paycard.module').then(m => m.PaycardPageModule)),
  ahead('paydone', () => import('../../payment/paydone/paydone.module').then(m => m.PaydonePageModule)),
  ahead('tablenumber', () => import('../../entry/tablenumber/tablenumber.module').then(m => m.TablenumberPageModule)),
  ahead('history', () => import('../../payment/history/history.module').then(m => m.HistoryPageModule)),
  ahead('addplate', () => import('../../payment/addplate/addplate.module').then(m => m.AddplatePageModule)),
  { path: 'cashup', loadChildren: () => import('../../../reports/cashup/cashup.module').then(m => m.CashupPageModule) },
  ahead('newordernoti', () => import('../newordernoti/newordernoti.module').then(m => m.NewordernotiPageModule)),
  {
    path: 'dockethistory',
    loadChildren: () => import('../../entry/dockethistory/dockethistory.module').then(m => m.DockethistoryPageModule),
  },
  {
    path: 'table-timer-option',
    loadChildren: () => import('../../entry/table-timer-option/table-timer-option.module').then(m => m.TableTimerOptionPageModule),
  },
];

/** Drivers see their own earnings on the page of the shop's payouts. */
const payoutsOrEarnings = toolGuard('payout', ({ queryParams }) => queryParams['target'] === 'delivery');

const routes: Routes = [
  {
    path: 'saleresult',
    canActivate: [toolGuard('report')],
    loadChildren: () => import('../../../reports/saleresult/saleresult.module').then(m => m.SaleresultPageModule),
  },
  {
    path: 'summary',
    canActivate: [payoutsOrEarnings],
    loadChildren: () => import('../../../reports/summary/summary.module').then(m => m.SummaryPageModule),
  },
  { path: '', canActivate: [toolGuard('orders')], children: till },
];

@NgModule({ imports: [RouterModule.forChild(routes)] })
export class OrderrecordsPageModule {}
