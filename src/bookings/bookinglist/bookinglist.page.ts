import { Component, DestroyRef, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { calendar, ellipse, grid } from 'ionicons/icons';
import { AuthDataService, GlobalVarService } from '#app';
import { DeviceStorage, Held } from '#platform';
import { HOUR_MS } from '#records';
import { bookingDate } from '#records/bookings';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { BookingActions } from './booking-actions';
import { BookingCalendarComponent } from './calendar.component';
import { BookingCardsComponent } from './cards.component';
import { chips } from './entries';
import { Listing } from './listing';

useIcons({ calendar, ellipse, grid });

const MONDAY = 1;

/** The staff's calendar of their shop's bookings. */
@Component({
  selector: 'app-bookinglist',
  imports: [UiModule, BookingCalendarComponent, BookingCardsComponent],
  templateUrl: './bookinglist.page.html',
  styleUrl: './bookinglist.page.scss',
})
export class BookinglistPage {
  readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly storage = inject(DeviceStorage);
  private readonly nav = inject(NavController);
  private readonly held = new Held(inject(DestroyRef));

  readonly listing = new Listing(this.held);
  readonly actions = new BookingActions(this.listing, this.held, ({ shopkey, key }) => this.openBookingPage(shopkey, key));

  viewmode: 'calendar' | 'table' = 'calendar';
  /** Stands in the title for a moment after a switch. */
  viewName = '';
  startDay = MONDAY;

  protected readonly stateFilters = chips;

  async ionViewWillEnter() {
    const { listing } = this;
    const [shop, startDay] = await this.held.latest(
      'start',
      Promise.all([this.authdata.knownShop(), this.storage.get('startDay_saleresult'), listing.readLastView()]),
    );
    if (!shop) return void this.nav.navigateRoot('/home');

    listing.shopkey = shop.id;
    listing.shopdata = shop.data;
    if (Number(startDay) >= 1 && Number(startDay) <= 6) this.startDay = Number(startDay);
    // Back from the booking page, the calendar stands where it stood and does not tell its range again.
    if (listing.range) listing.getdata(listing.range.start, listing.range.end);

    const saved = this.gv.bookingconfirmletter;
    this.gv.bookingconfirmletter = undefined;
    if (saved?.shopkey === listing.shopkey) void this.actions.askEmailsend(saved);
  }

  ionViewWillLeave() {
    this.held.releaseAll();
  }

  handleDateClick({ value, isWholeDay }: { value: number; isWholeDay: boolean }) {
    this.gv.bookingpredata = { bookingdate: bookingDate(value, isWholeDay ? undefined : value + HOUR_MS) };
    return this.addBooking();
  }

  addBooking() {
    return this.openBookingPage(this.listing.shopkey);
  }

  switchViewtype() {
    this.viewmode = this.viewmode === 'calendar' ? 'table' : 'calendar';
    this.viewName = this.viewmode === 'table' ? 'Table View' : 'Calendar View';
    this.held.after('view name', 900, () => (this.viewName = ''));
  }

  goBack() {
    const previous = this.gv.prevScreenUrl;
    return this.nav.navigateRoot(previous && !/\/bk|\/bookinglist/.test(previous) ? previous : '/home');
  }

  /** The booking page shows its back button only when it is told where that leads. */
  private async openBookingPage(...keys: string[]) {
    const before = this.gv.backrouter;
    this.gv.backrouter = '/bookinglist';
    await this.nav.navigateForward(['/bk', ...keys]).finally(() => (this.gv.backrouter = before));
  }
}
