import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { AdminGuard } from './admin.guard';
import { backToLockedScreen } from './device-lock';
import { FetchAhead } from './fetch-ahead';
import { withLastingCache } from './lasting-cache';
import { toolGuard } from './tool.guard';

/** The first row that matches the whole address wins. Child routes stand in the page module of their parent. */
const routes: Routes = [
  { path: '**', canMatch: [backToLockedScreen], children: [] },
  { path: '', redirectTo: 'home', pathMatch: 'full' },
  { path: 'home', loadChildren: () => import('../home/home/home.module').then(m => m.HomePageModule) },
  { path: 'q/:qrkey', loadChildren: () => import('../ordering/shop/shop/shop.module').then(m => m.ShopPageModule) },
  { path: 'order', loadChildren: () => import('../ordering/cart/order/order.module').then(m => m.OrderPageModule) },
  { path: 'news', loadChildren: () => import('../home/news/news.module').then(m => m.NewsPageModule) },
  { path: 'myaccount', loadChildren: () => import('../admin/myaccount/myaccount.module').then(m => m.MyaccountPageModule) },
  {
    path: 'myorderhistory',
    loadChildren: () => import('../admin/myorderhistory/myorderhistory.module').then(m => m.MyorderhistoryPageModule),
  },
  { path: 'contact', loadChildren: () => import('../home/contact/contact.module').then(m => m.ContactPageModule) },
  { path: 'register', loadChildren: () => import('../settings/register/register.module').then(m => m.RegisterPageModule) },
  // Not among the board's children: a table's tablet would fetch the whole till with it.
  {
    path: 'orderrecords/clienttablet',
    loadChildren: () => import('../ordering/discovery/clienttablet/clienttablet.module').then(m => m.ClienttabletPageModule),
  },
  {
    path: 'orderrecords',
    canActivate: [withLastingCache],
    loadChildren: () => import('../pos/board/orderrecords/orderrecords.module').then(m => m.OrderrecordsPageModule),
  },
  { path: 'signin', loadChildren: () => import('./signin/signin.module').then(m => m.SigninPageModule) },
  {
    path: 'business',
    canActivate: [AdminGuard],
    loadChildren: () => import('../admin/business/business.module').then(m => m.BusinessPageModule),
  },
  { path: 'user', canActivate: [AdminGuard], loadChildren: () => import('../admin/user/user.module').then(m => m.UserPageModule) },
  { path: 'other', canActivate: [AdminGuard], loadChildren: () => import('../admin/other/other.module').then(m => m.OtherPageModule) },
  { path: 'setting', loadChildren: () => import('../settings/setting/setting.module').then(m => m.SettingPageModule) },
  { path: 'driver', loadChildren: () => import('../delivery/driver/driver.module').then(m => m.DriverPageModule) },
  {
    path: 'saleresult',
    canActivate: [toolGuard('report')],
    loadChildren: () => import('../reports/saleresult/saleresult.module').then(m => m.SaleresultPageModule),
  },
  {
    path: 'deliveryrecords',
    loadChildren: () => import('../delivery/deliveryrecords/deliveryrecords.module').then(m => m.DeliveryrecordsPageModule),
  },
  { path: 'becomepartner', loadChildren: () => import('../home/becomepartner/becomepartner.module').then(m => m.BecomepartnerPageModule) },
  { path: 'signdriver', loadChildren: () => import('../delivery/signdriver/signdriver.module').then(m => m.SigndriverPageModule) },
  { path: 'printpreview', loadChildren: () => import('../pos/board/printpreview/printpreview.module').then(m => m.PrintpreviewPageModule) },
  { path: 'qr/:id/:tblno', loadChildren: () => import('../ordering/discovery/qraccess/qraccess.module').then(m => m.QraccessPageModule) },
  {
    path: 'checkinlist',
    loadChildren: () => import('../ordering/discovery/checkinlist/checkinlist.module').then(m => m.CheckinlistPageModule),
  },
  { path: 'bk/:id', loadChildren: () => import('../bookings/booking/booking.module').then(m => m.BookingPageModule) },
  { path: 'bk/:id/:cd', loadChildren: () => import('../bookings/booking/booking.module').then(m => m.BookingPageModule) },
  { path: 'bookinglist', loadChildren: () => import('../bookings/bookinglist/bookinglist.module').then(m => m.BookinglistPageModule) },
  { path: 'applicant', loadChildren: () => import('../admin/applicant/applicant.module').then(m => m.ApplicantPageModule) },
  {
    path: 'customerscreen',
    loadChildren: () => import('../screens/customerscreen/customerscreen.module').then(m => m.CustomerscreenPageModule),
  },
  { path: 'cview', loadChildren: () => import('../screens/cview/cview.module').then(m => m.CviewPageModule) },
  { path: 'pview', loadChildren: () => import('../screens/pview/pview.module').then(m => m.PviewPageModule) },
  { path: 'pviewsetting', loadChildren: () => import('../screens/pviewsetting/pviewsetting.module').then(m => m.PviewsettingPageModule) },
  { path: 'm/:namelower', loadChildren: () => import('../ordering/discovery/shop-lookup/menu.module').then(m => m.MenuPageModule) },
  { path: 'kds', canActivate: [toolGuard('kitchen')], loadChildren: () => import('../kitchen/kds/kds.module').then(m => m.KdsPageModule) },
  { path: 'menu/:shopkey', loadChildren: () => import('../ordering/discovery/menu/menu.module').then(m => m.MenuPageModule) },
  {
    path: 'plateitem',
    canActivate: [toolGuard('orders')],
    loadChildren: () => import('../menu/plateitem/plateitem.module').then(m => m.PlateitemPageModule),
  },
  { path: 'oview', loadChildren: () => import('../screens/oview/oview.module').then(m => m.OviewPageModule) },
  { path: 'shopmember', loadChildren: () => import('../admin/shopmember/shopmember.module').then(m => m.ShopmemberPageModule) },
  {
    path: 'menumanage',
    canActivate: [toolGuard('orders')],
    loadChildren: () => import('../menu/menumanage/menumanage.module').then(m => m.MenumanagePageModule),
  },
  { path: 'tableedit', loadChildren: () => import('../settings/tableedit/tableedit.module').then(m => m.TableeditPageModule) },
  {
    path: 'customoption',
    canActivate: [toolGuard('orders')],
    loadChildren: () => import('../menu/customoption/customoption.module').then(m => m.CustomoptionPageModule),
  },
  { path: 'roster', loadChildren: () => import('../backoffice/roster/roster.module').then(m => m.RosterPageModule) },
  { path: 'roster/:cd', loadChildren: () => import('../backoffice/roster/roster.module').then(m => m.RosterPageModule) },
  { path: 'site', loadChildren: () => import('../ordering/discovery/site/site.module').then(m => m.SitePageModule) },
  { path: 'hallscreen', loadChildren: () => import('../kitchen/hallscreen/hallscreen.module').then(m => m.HallscreenPageModule) },
  { path: 'tyrosetting', loadChildren: () => import('../settings/tyrosetting/tyrosetting.module').then(m => m.TyrosettingPageModule) },
  {
    path: 'eftpossetting',
    loadChildren: () => import('../settings/eftpossetting/eftpossetting.module').then(m => m.EftpossettingPageModule),
  },
  {
    path: 'waitingcustomer',
    loadChildren: () => import('../kitchen/waitingcustomer/waitingcustomer.module').then(m => m.WaitingcustomerPageModule),
  },
  {
    path: 'registerwaiting',
    loadChildren: () => import('../waitlist/registerwaiting/registerwaiting.module').then(m => m.RegisterwaitingPageModule),
  },
  { path: 'queue', loadChildren: () => import('../waitlist/queuesystem/queuesystem.module').then(m => m.QueuesystemPageModule) },
  { path: 'waitingguest/:doc', loadChildren: () => import('../waitlist/queueguest/queueguest.module').then(m => m.QueueguestPageModule) },
  { path: 'wg/:doc', loadChildren: () => import('../waitlist/queueguest/queueguest.module').then(m => m.QueueguestPageModule) },
  { path: 'queuesetting', loadChildren: () => import('../waitlist/setting/setting.module').then(m => m.SettingPageModule) },
  { path: 'tyroinfo', loadChildren: () => import('../settings/tyroinfo/tyroinfo.module').then(m => m.TyroinfoPageModule) },
  { path: 'apppaidchk', loadChildren: () => import('../admin/apppaidchk/apppaidchk.module').then(m => m.ApppaidchkPageModule) },
  { path: 'ios-sync', loadChildren: () => import('../admin/ios-sync/ios-sync.module').then(m => m.IosSyncPageModule) },
  {
    path: 'servora-dev-home',
    loadChildren: () => import('../admin/servora-dev-home/servora-dev-home.module').then(m => m.ServoraDevHomePageModule),
  },
  { path: 'openai-test', loadChildren: () => import('../admin/openai-test/openai-test.module').then(m => m.OpenaiTestPageModule) },
  {
    path: 'google-map-booking-server-test',
    loadChildren: () =>
      import('../admin/google-map-booking-server/google-map-booking-server.module').then(m => m.GoogleMapBookingServerPageModule),
  },
  {
    path: 'android-kiosk-dev',
    loadChildren: () => import('../admin/android-kiosk-dev/android-kiosk-dev.module').then(m => m.AndroidKioskDevPageModule),
  },
  {
    path: 'android-tv-setting',
    loadChildren: () => import('../screens/android-tv-setting/android-tv-setting.module').then(m => m.AndroidTvSettingPageModule),
  },
  {
    path: 'facebook-api-dev',
    loadChildren: () => import('../admin/facebook-api-dev/facebook-api-dev.module').then(m => m.FacebookApiDevPageModule),
  },
  {
    path: 'queuesystem-qr/:qrkey',
    loadChildren: () => import('../waitlist/queuesystem-qr/queuesystem-qr.module').then(m => m.QueuesystemQrPageModule),
  },
  {
    path: 'queuesystem-qr-create',
    loadChildren: () => import('../waitlist/queuesystem-qr-create/queuesystem-qr-create.module').then(m => m.QueuesystemQrCreatePageModule),
  },
  { path: 'qrscanreport', loadChildren: () => import('../admin/qrscanreport/qrscanreport.module').then(m => m.QrscanreportPageModule) },
  {
    path: 'loyalty-screen',
    loadChildren: () => import('../rewards/loyalty-screen/loyalty-screen.module').then(m => m.LoyaltyScreenPageModule),
  },
  { path: 'sms', canActivate: [toolGuard('sms')], loadChildren: () => import('../sms/sms/sms.module').then(m => m.SmsPageModule) },
  { path: 'o/:id', loadChildren: () => import('../sms/optout/optout.module').then(m => m.OptoutPageModule) },
  {
    path: 'menusetting',
    canActivate: [toolGuard('orders')],
    loadChildren: () => import('../menu/menusetting/menusetting.module').then(m => m.MenusettingPageModule),
  },
  {
    path: 'gc-list',
    canActivate: [toolGuard('loyalty')],
    loadChildren: () => import('../rewards/giftcards/manage/giftcard.module').then(m => m.GiftcardPageModule),
  },
  { path: 'giftcard', loadChildren: () => import('../rewards/giftcards/balance/gc-balance.module').then(m => m.GcBalancePageModule) },
  {
    path: 'gc-term-and-conditions',
    loadChildren: () => import('../rewards/giftcards/terms/gc-term-and-conditions.module').then(m => m.GcTermAndConditionsPageModule),
  },
  {
    path: 'barcode-generator',
    loadChildren: () => import('../rewards/barcode-generator/barcode-generator.module').then(m => m.BarcodeGeneratorPageModule),
  },
  {
    path: 'expense-manage',
    loadChildren: () => import('../backoffice/expense-manage/expense-manage.module').then(m => m.ExpenseManagePageModule),
  },
  {
    path: 'voucher',
    canActivate: [toolGuard('loyalty')],
    loadChildren: () => import('../rewards/voucher/voucher.module').then(m => m.VoucherPageModule),
  },
  {
    path: 'rewards',
    canActivate: [toolGuard('loyalty')],
    loadChildren: () => import('../rewards/rewards-dashboard/rewards-dashboard.module').then(m => m.RewardsDashboardPageModule),
  },
  { path: '**', redirectTo: 'home' },
];

@NgModule({ imports: [RouterModule.forRoot(routes, { preloadingStrategy: FetchAhead })], exports: [RouterModule] })
export class AppRoutingModule {}
