/*
 * Joins the bill list in `Listing` to the dialogs, the navigation and `Removal`. Entering the view
 * waits for the user, then for the shop, and only then sets the first day and loads it. The
 * calendar and the payment type popover hand their answers to the listing, which rebuilds its
 * rows. `held` is shared with `removal`, so leaving the view releases what both hold there, while
 * the listing keeps feeds of its own.
 */
import { Component, DestroyRef, inject } from '@angular/core';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { NavController } from '@ionic/angular/nav-controller';
import { arrowForward, calendar, caretDown, caretUp, eye } from 'ionicons/icons';
import { AuthDataService, GlobalVarService } from '#app';
import { Held } from '#platform';
import { Dialogs, popover, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { datepickerModal, isoDate } from '#ui/datepicker';
import { HistoryRowComponent } from './history-row.component';
import { Listing } from './listing';
import { payTypes } from './pay-types';
import { PaytypeComponent } from './paytype.component';
import { HISTORY, PayPage } from '../payatshop/pay-page';
import { Removal } from './removal';
import type { HistoryRow } from './rows';

useIcons({ arrowForward, calendar, caretDown, caretUp, eye });

const paytypePopover = popover(() => Promise.resolve(PaytypeComponent), { backdropDismiss: false });

/** The shop's bills, one business day after another. */
@Component({
  selector: 'app-history',
  imports: [UiModule, IonSearchbar, HistoryRowComponent],
  templateUrl: './history.page.html',
  styleUrl: './history.page.scss',
})
export class HistoryPage {
  protected readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly dialogs = inject(Dialogs);
  private readonly nav = inject(NavController);
  private readonly payPage = inject(PayPage);
  private readonly held = new Held(inject(DestroyRef));

  readonly listing = new Listing();
  /**
   * Fields are set from top to bottom, so `held` and `listing` must stand above this one.
   */
  readonly removal = new Removal(this.listing, this.held);
  showFullOrderno = false;

  /**
   * Undefined while no filter is set, as no entry of `payTypes` matches then.
   */
  get paytype() {
    return payTypes.find(({ type }) => type === this.listing.paytypefilter);
  }

  async ionViewWillEnter() {
    // After a reload the session is still on its way.
    await this.held.latest('session', this.authdata.knownUser());
    if (!this.gv.user?.shopkey) return void this.nav.navigateBack('/home');
    // Ionic runs this at each entry, also on the way back from the checkout. Days that are loaded
    // stay as they are, with their feeds.
    if (this.listing.days.size) return;
    await this.held.latest('session', this.authdata.knownShop());
    // `today` depends on the shop's reset time, which counts as 0 until the shop is known. The
    // value that `start` got when the page was created may thus be the wrong day.
    this.listing.start = this.listing.today;
    this.listing.getdata();
  }

  ionViewWillLeave() {
    this.held.releaseAll();
    this.removal.endMultiClearMode();
  }

  async openDatepicker() {
    const { targetDate, today } = this.listing;
    // `targetDate` is empty once earlier days were loaded, and the calendar then opens on today.
    const inputs = { shown: isoDate(targetDate ?? today), earliest: '2020-01-01', latest: isoDate(today) };
    const { data } = await this.dialogs.open(this.held, datepickerModal, inputs);
    if (data) this.listing.dateSelected(data);
  }

  async selectPaytypePopover(event?: Event) {
    const { paytypefilter } = this.listing;
    const { data, role } = await this.dialogs.open(this.held, paytypePopover, { paytypefilter }, { event });
    // "No Filter" also closes with 'confirm', but with '' as its data, which becomes undefined
    // below. Any other role leaves the filter alone.
    if (role !== 'confirm') return;
    this.listing.paytypefilter = data || undefined;
    this.listing.snapwork();
  }

  showpayment({ id, billdata }: HistoryRow) {
    return this.payPage.openCheckout({ bill: { id, data: billdata }, backrouter: HISTORY });
  }
}
