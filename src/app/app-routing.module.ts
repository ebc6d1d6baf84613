/*
 * Builds the app's route table from groups of lazily loaded pages, each group with its own guard.
 * The router tries the rows from top to bottom, so their order is part of the behaviour. The row
 * with `backToLockedScreen` has to come first to be asked about every address, and the redirect to
 * `home` last, since it matches everything. `orderrecords/clienttablet` comes before
 * `orderrecords`, which also matches the beginning of that address and would load the board. The
 * `orderrecords` row carries only `withLastingCache`, which the spec does not count as a guard, so
 * the board's child routes need guards of their own.
 */
import { NgModule } from '@angular/core';
import { type Route, RouterModule, type Routes } from '@angular/router';
import type { ToolName } from './access';
import { AdminGuard } from './admin.guard';
import { backToLockedScreen } from './device-lock';
import { FetchAhead } from './fetch-ahead';
import { withLastingCache } from './lasting-cache';
import { toolGuard } from './tool.guard';

/**
 * Maps a route's path, parameters included, to the function that loads its module. The `import()`
 * stands inside the function, so building the table loads no page.
 */
type Pages = Record<string, Route['loadChildren']>;

/** The pages of the shop's staff, by tool: whoever finds its button closed on the home page cannot open them by their address either. */
const staffPages: Partial<Record<ToolName, Pages>> = {
  orders: {
    // The rule for `orders` asks only whether the member is barred. The staff lock therefore does
    // not close the pages of this group, and a page that it should close belongs under another
    // tool.
    menumanage: () => import('../menu/menumanage/menumanage.module').then(m => m.MenumanagePageModule),
    menusetting: () => import('../menu/menusetting/menusetting.module').then(m => m.MenusettingPageModule),
    customoption: () => import('../menu/customoption/customoption.module').then(m => m.CustomoptionPageModule),
    hallscreen: () => import('../kitchen/hallscreen/hallscreen.module').then(m => m.HallscreenPageModule),
    waitingcustomer: () => import('../kitchen/waitingcustomer/waitingcustomer.module').then(m => m.WaitingcustomerPageModule),
    printpreview: () => import('../pos/board/printpreview/printpreview.module').then(m => m.PrintpreviewPageModule),
    checkinlist: () => import('../ordering/discovery/checkinlist/checkinlist.module').then(m => m.CheckinlistPageModule),
    tableedit: () => import('../settings/tableedit/tableedit.module').then(m => m.TableeditPageModule),
    tyrosetting: () => import('../settings/tyrosetting/tyrosetting.module').then(m => m.TyrosettingPageModule),
    eftpossetting: () => import('../settings/eftpossetting/eftpossetting.module').then(m => m.EftpossettingPageModule),
    tyroinfo: () => import('../settings/tyroinfo/tyroinfo.module').then(m => m.TyroinfoPageModule),
  },
  kitchen: {
    // Reads `disablePOSAccess` directly. `barrierTo` still lets owners pass, so an owner can open
    // this page by its address even where such a flag closes the button.
    kds: () => import('../kitchen/kds/kds.module').then(m => m.KdsPageModule),
  },
  booking: {
    // Besides `disablePOSAccess`, `disableBookingAccess` alone is enough to close this page to a
    // member who is not an owner.
    bookinglist: () => import('../bookings/bookinglist/bookinglist.module').then(m => m.BookinglistPageModule),
  },
  report: {
    // `checkReport` decides first: true opens the page in spite of the staff lock, false closes it
    // even when unlocked, and only without a value does the lock count.
    saleresult: () => import('../reports/saleresult/saleresult.module').then(m => m.SaleresultPageModule),
  },
  staff: {
    shopmember: () => import('../admin/shopmember/shopmember.module').then(m => m.ShopmemberPageModule),
  },
  roster: {
    // The rule for `roster` admits everybody. For `roster/abc` the router tries this row first,
    // finds `abc` left over, and goes on to the row with `:cd` if no child route in the module
    // takes it.
    roster: () => import('../backoffice/roster/roster.module').then(m => m.RosterPageModule),
    'roster/:cd': () => import('../backoffice/roster/roster.module').then(m => m.RosterPageModule),
  },
  settings: {
    // The staff lock closes this group to staff until it is opened, while owners and managers pass
    // unless a manager is barred.
    register: () => import('../settings/register/register.module').then(m => m.RegisterPageModule),
    plateitem: () => import('../menu/plateitem/plateitem.module').then(m => m.PlateitemPageModule),
    pviewsetting: () => import('../screens/pviewsetting/pviewsetting.module').then(m => m.PviewsettingPageModule),
  },
  customerScreen: {
    // This tool and the next three share the rule `customerFacing`, so a change to that rule
    // affects the pages of all four.
    cview: () => import('../screens/cview/cview.module').then(m => m.CviewPageModule),
    customerscreen: () => import('../screens/customerscreen/customerscreen.module').then(m => m.CustomerscreenPageModule),
    'android-tv-setting': () => import('../screens/android-tv-setting/android-tv-setting.module').then(m => m.AndroidTvSettingPageModule),
  },
  promotions: {
    pview: () => import('../screens/pview/pview.module').then(m => m.PviewPageModule),
  },
  pickupBoard: {
    oview: () => import('../screens/oview/oview.module').then(m => m.OviewPageModule),
  },
  customerTablet: {
    // Not among the board's children: a table's tablet would fetch the whole till with it.
    'orderrecords/clienttablet': () => import('../ordering/discovery/clienttablet/clienttablet.module').then(m => m.ClienttabletPageModule),
  },
  waitlist: {
    queue: () => import('../waitlist/queuesystem/queuesystem.module').then(m => m.QueuesystemPageModule),
    // This is the waitlist's `SettingPageModule`. The open `setting` page loads another class of
    // the same name from a different folder, so check the import path when moving either row.
    queuesetting: () => import('../waitlist/setting/setting.module').then(m => m.SettingPageModule),
    'queuesystem-qr-create': () =>
      import('../waitlist/queuesystem-qr-create/queuesystem-qr-create.module').then(m => m.QueuesystemQrCreatePageModule),
  },
  sms: {
    sms: () => import('../sms/sms/sms.module').then(m => m.SmsPageModule),
  },
  loyalty: {
    'gc-list': () => import('../rewards/giftcards/manage/giftcard.module').then(m => m.GiftcardPageModule),
    // The rule for `loyalty` looks only at the shop's features, and `barrierTo` assumes a shop
    // that has them. Neither a barred member nor the staff lock is therefore stopped at these
    // addresses by that rule.
    voucher: () => import('../rewards/voucher/voucher.module').then(m => m.VoucherPageModule),
    rewards: () => import('../rewards/rewards-dashboard/rewards-dashboard.module').then(m => m.RewardsDashboardPageModule),
    'loyalty-screen': () => import('../rewards/loyalty-screen/loyalty-screen.module').then(m => m.LoyaltyScreenPageModule),
  },
  expense: {
    'expense-manage': () => import('../backoffice/expense-manage/expense-manage.module').then(m => m.ExpenseManagePageModule),
  },
};

/**
 * These paths have to match `ADMIN_PAGES` in `AdminGuard`. The guard admits any signed-in user to
 * a path that is not in its list, so a page added only here would open to people who are not
 * administrators.
 */
const administratorsPages: Pages = {
  business: () => import('../admin/business/business.module').then(m => m.BusinessPageModule),
  user: () => import('../admin/user/user.module').then(m => m.UserPageModule),
  other: () => import('../admin/other/other.module').then(m => m.OtherPageModule),
};

/** No guard stands before them. */
const openPages: Pages = {
  // The empty address and every unknown one are redirected here, and `AdminGuard` sends people to
  // '/', which leads here as well. A guard on this row that did the same would send them round in
  // a circle.
  home: () => import('../home/home/home.module').then(m => m.HomePageModule),
  'q/:qrkey': () => import('../ordering/shop/shop/shop.module').then(m => m.ShopPageModule),
  'qr/:id/:tblno': () => import('../ordering/discovery/qraccess/qraccess.module').then(m => m.QraccessPageModule),
  'm/:namelower': () => import('../ordering/discovery/shop-lookup/menu.module').then(m => m.MenuPageModule),
  'menu/:shopkey': () => import('../ordering/discovery/public-menu/menu/menu.module').then(m => m.MenuPageModule),
  // `order/cart` and `order/done` are child routes inside this module, so they have no rows here
  // and are open as well.
  order: () => import('../ordering/cart/order/order.module').then(m => m.OrderPageModule),
  site: () => import('../ordering/discovery/site/site.module').then(m => m.SitePageModule),
  'bk/:id': () => import('../bookings/booking/booking.module').then(m => m.BookingPageModule),
  'bk/:id/:cd': () => import('../bookings/booking/booking.module').then(m => m.BookingPageModule),
  'queuesystem-qr/:qrkey': () => import('../waitlist/queuesystem-qr/queuesystem-qr.module').then(m => m.QueuesystemQrPageModule),
  'waitingguest/:doc': () => import('../waitlist/queueguest/queueguest.module').then(m => m.QueueguestPageModule),
  'wg/:doc': () => import('../waitlist/queueguest/queueguest.module').then(m => m.QueueguestPageModule),
  registerwaiting: () => import('../waitlist/registerwaiting/registerwaiting.module').then(m => m.RegisterwaitingPageModule),
  giftcard: () => import('../rewards/giftcards/balance/gc-balance.module').then(m => m.GcBalancePageModule),
  'gc-term-and-conditions': () =>
    import('../rewards/giftcards/terms/gc-term-and-conditions.module').then(m => m.GcTermAndConditionsPageModule),
  'o/:id': () => import('../sms/optout/optout.module').then(m => m.OptoutPageModule),
  // An address added to this group must also go into `OPEN_TO_EVERYBODY` in the routing spec,
  // which compares the full list of unguarded addresses.
  signin: () => import('./signin/signin.module').then(m => m.SigninPageModule),
  myaccount: () => import('../admin/myaccount/myaccount.module').then(m => m.MyaccountPageModule),
  myorderhistory: () => import('../admin/myorderhistory/myorderhistory.module').then(m => m.MyorderhistoryPageModule),
  setting: () => import('../settings/setting/setting.module').then(m => m.SettingPageModule),
  news: () => import('../home/news/news.module').then(m => m.NewsPageModule),
  contact: () => import('../home/contact/contact.module').then(m => m.ContactPageModule),
  becomepartner: () => import('../home/becomepartner/becomepartner.module').then(m => m.BecomepartnerPageModule),

  // They show a driver's own data.
  signdriver: () => import('../delivery/signdriver/signdriver.module').then(m => m.SigndriverPageModule),
  driver: () => import('../delivery/driver/driver.module').then(m => m.DriverPageModule),
  deliveryrecords: () => import('../delivery/deliveryrecords/deliveryrecords.module').then(m => m.DeliveryrecordsPageModule),

  // Others than the platform's staff find nothing there.
  applicant: () => import('../admin/applicant/applicant.module').then(m => m.ApplicantPageModule),
  apppaidchk: () => import('../admin/apppaidchk/apppaidchk.module').then(m => m.ApppaidchkPageModule),
  qrscanreport: () => import('../admin/qrscanreport/qrscanreport.module').then(m => m.QrscanreportPageModule),
  'barcode-generator': () => import('../rewards/barcode-generator/barcode-generator.module').then(m => m.BarcodeGeneratorPageModule),
  'servora-dev-home': () => import('../admin/servora-dev-home/servora-dev-home.module').then(m => m.ServoraDevHomePageModule),
  'openai-test': () => import('../admin/openai-test/openai-test.module').then(m => m.OpenaiTestPageModule),
  'google-map-booking-server-test': () =>
    import('../admin/google-map-booking-server/google-map-booking-server.module').then(m => m.GoogleMapBookingServerPageModule),
  'android-kiosk-dev': () => import('../admin/android-kiosk-dev/android-kiosk-dev.module').then(m => m.AndroidKioskDevPageModule),
  'facebook-api-dev': () => import('../admin/facebook-api-dev/facebook-api-dev.module').then(m => m.FacebookApiDevPageModule),
  'ios-sync': () => import('../admin/ios-sync/ios-sync.module').then(m => m.IosSyncPageModule),
};

/**
 * Turns each entry into one route and keeps the order in which the entries are written. `{ sms:
 * load }` with one guard becomes `{ path: 'sms', canActivate: [guard], loadChildren: load }`.
 * Without guards the array is empty and the page opens to everybody. All pages of one call share
 * the same guard, which is why `toolGuard` runs once for each tool.
 */
const routesOf = (pages: Pages, ...canActivate: NonNullable<Route['canActivate']>): Routes =>
  Object.entries(pages).map(([path, loadChildren]) => ({ path, canActivate, loadChildren }));

/** The first row that matches the whole address wins. Child routes stand in the page module of their parent. */
const routes: Routes = [
  { path: '**', canMatch: [backToLockedScreen], children: [] },
  { path: '', redirectTo: 'home', pathMatch: 'full' },
  ...Object.entries(staffPages).flatMap(([tool, pages]) => routesOf(pages, toolGuard(tool as ToolName))),
  // Its pages belong to several tools.
  ...routesOf(
    { orderrecords: () => import('../pos/board/orderrecords/orderrecords.module').then(m => m.OrderrecordsPageModule) },
    withLastingCache,
  ),
  ...routesOf(administratorsPages, AdminGuard),
  ...routesOf(openPages),
  { path: '**', redirectTo: 'home' },
];

/**
 * `FetchAhead` decides which modules are fetched before anybody opens them. `canActivate` guards
 * control the opening of a page, not the loading of its code, so a module may be fetched for
 * somebody who cannot enter it.
 */
@NgModule({ imports: [RouterModule.forRoot(routes, { preloadingStrategy: FetchAhead })], exports: [RouterModule] })
export class AppRoutingModule {}
