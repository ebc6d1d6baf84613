/*
 * Sets up the state of the sales report page and leads the user's taps to it. The work is split
 * over helper objects, which are handed one another through their constructors and so see the same
 * shop, dates and loaded report. On opening, tryGetdata waits for the user and the restored start
 * day, then for the shop's data, and only then has the loader fetch the running day. A later
 * choice of shop or date goes straight to loader.getdata by way of the callbacks.
 */
import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, GlobalVarService } from '#app';
import { Held } from '#platform';
import { ordinal } from '#records';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { dateText } from '#ui/date-text';
import { AmountDetails } from './amount-details';
import { CashDrawer } from './cash-drawer';
import { DateChoice } from './date-choice';
import { Maintenance } from './maintenance';
import { Outputs } from './outputs';
import { PeriodLoader } from './period-loader';
import type { Report } from './report';
import { ReportLoader } from './report-loader';
import type { RowAction } from './rules/summary';
import { ChartCardComponent } from './screen/chart-card.component';
import { DuplicatesComponent } from './screen/duplicates.component';
import * as reportIcons from './screen/icons';
import { ItemSalesComponent, type SalesDisplay } from './screen/item-sales.component';
import { MonthCalendarComponent } from './screen/month-calendar.component';
import { ReportDatesComponent } from './screen/report-dates.component';
import { ShopSelectorComponent } from './screen/shop-selector.component';
import { SummaryCardsComponent } from './screen/summary-cards.component';
import { ShopChoice } from './shop-choice';
import { TerminalReports } from './terminal-reports';

useIcons(reportIcons);

/** Beyond so many px the date bar has scrolled away, and the header shows the date. */
const DATE_BAR_HEIGHT = 83;

/** What a shop has sold in a business day, a week or a month. Nothing on it is live. */
@Component({
  selector: 'app-saleresult',
  imports: [
    UiModule,
    ChartCardComponent,
    ReportDatesComponent,
    DuplicatesComponent,
    ItemSalesComponent,
    MonthCalendarComponent,
    ShopSelectorComponent,
    SummaryCardsComponent,
  ],
  templateUrl: './saleresult.page.html',
  styleUrl: './saleresult.page.scss',
})
export class SaleresultPage implements OnInit {
  readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly navCtrl = inject(NavController);
  /**
   * One Held, tied to the DestroyRef of this page, is passed to every helper, so their pending
   * work shares the page's lifetime.
   */
  private readonly held = new Held(inject(DestroyRef));

  /**
   * Field initializers run from top to bottom, so each helper may take only those above it as
   * plain arguments. The loader comes later and is therefore reached through an arrow function,
   * which reads it when called. Calling it inside a constructor would find it undefined.
   */
  readonly shops = new ShopChoice(this.held, () => this.loader.getdata());
  readonly dates = new DateChoice(this.held, this.shops, date => this.loader.getdata(date));
  readonly periods = new PeriodLoader(this.held);
  /**
   * The written type keeps inference from going round in a circle, as the callback leads to
   * tryGetdata, which itself reads loader.
   */
  readonly loader: ReportLoader = new ReportLoader(this.held, this.shops, this.dates, this.periods, () => this.tryGetdata());
  readonly maintenance = new Maintenance(this.held, this.shops, this.dates, this.periods, this.loader);
  readonly details = new AmountDetails(this.held, this.shops, this.dates, this.loader);
  readonly drawer = new CashDrawer(this.held, this.shops, this.dates, this.loader);
  readonly terminal = new TerminalReports(this.held, this.shops, this.dates);
  readonly outputs = new Outputs(this.held, this.shops, this.dates, this.loader, this.terminal);

  isScrolled = false;
  /**
   * Starts with the menus, the highest total first. The optional flags are left out and count as
   * off.
   */
  display: SalesDisplay = { topselling: 'menus', listup: 'total', ordering: 'desc' };

  /**
   * Read afresh at every call, since the user may become known only after the page is built.
   * Without a user it is false.
   */
  get isDeveloper() {
    return !!this.gv.user?.developer;
  }

  ngOnInit() {
    // The dialogs wait until the first load has settled, so they don't compete with it. This also
    // runs when that load ended with hasFailed or on the way home, as neither rejects.
    void this.tryGetdata().then(() => this.drawer.fetchDialogsAhead());
  }

  goHome() {
    return this.navCtrl.navigateRoot('/home');
  }

  /** Shows the running day of the user's shop. */
  async tryGetdata() {
    const { shops, dates, loader } = this;
    // Set before the first await, so that another try clears the earlier failure at once.
    Object.assign(loader, { loading: true, hasFailed: false });
    // After a reload the session is still on its way.
    const [user] = await this.held.latest('session', Promise.all([this.authdata.knownUser(), dates.restoreStartDay()]));
    // Without a user, or with one who has no shopkey, there is nothing to report on, and no shop
    // data is asked for.
    if (!user?.shopkey) return void this.goHome();
    // By now restoreStartDay has settled, so runningDayStart is read after it and not before. A
    // falsy answer from setshopdata counts as a failed load.
    if (await shops.setshopdata(user.shopkey)) await loader.getdata(dates.runningDayStart);
    else Object.assign(loader, { loading: false, hasFailed: true });
  }

  /**
   * Three actions belong to the cash drawer. Whatever else RowAction holds opens the detail
   * popover, so a new action ends up there unless it gets its own branch before the last one.
   */
  rowTapped({ action, event }: { action: RowAction; event: Event }) {
    const { drawer } = this;
    if (action === 'cashinfo') drawer.cashinfoOpen = !drawer.cashinfoOpen;
    else if (action === 'cashinout') drawer.cashinoutToggle = !drawer.cashinoutToggle;
    else if (action === 'cashlist') void drawer.openCashlist();
    else void this.details.presentDetailPopover(event, action);
  }

  /**
   * The comparison is strict: at 83 the header stays as it is, at 84 isScrolled turns true.
   */
  logScrolling(scrollTop: number) {
    this.isScrolled = scrollTop > DATE_BAR_HEIGHT;
  }

  /** "21st - 22 Mar 2024 9:05 AM by uid" */
  createdText({ date, createdDate, createUser }: Report['createdDateList'][number]) {
    // A numeric date is a day of the month and gets its ending, 21 becoming "21st", while a text
    // is shown unchanged. Without a createUser the " by ..." part falls away.
    const time = dateText(createdDate, 'dd MMM y h:mm a');
    return `${typeof date === 'number' ? ordinal(date) : date} - ${time}${createUser ? ` by ${createUser}` : ''}`;
  }
}
