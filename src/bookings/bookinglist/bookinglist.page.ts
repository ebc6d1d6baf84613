import { Component, DestroyRef, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { calendar, ellipse, grid } from 'ionicons/icons';
import { AuthDataService, GlobalVarService } from '#app';
import { Cloud, CloudFunctions, Database, DeviceStorage, Held, keepWatching, type StorageKey } from '#platform';
import { type BookingState, HOUR_MS, isOwner, type KeyedBooking, type Shop } from '#records';
import { bookingDate, bookingLength } from '#records/bookings';
import { Dialogs, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { bookingMessages } from '../messages';
import * as actions from './actions';
import { BookingCalendarComponent, type CalendarRange, type CalendarViewtype, type MovedBooking } from './calendar.component';
import { BookingCardsComponent } from './cards.component';
import { bookingsBetween, chips, dataCount, keyed, needsTallRows, passes, USUAL_HOURS, widened } from './entries';

useIcons({ calendar, ellipse, grid });

const LAST_VIEW: StorageKey<CalendarViewtype> = { name: 'lastBookingViewType' };
const VIEWS: CalendarViewtype[] = ['dayGridMonth', 'timeGridWeek', 'timeGridDay'];
const MONDAY = 1;
const STALE_AFTER_MS = 3000;

/** The staff's calendar of their shop's bookings. */
@Component({
  selector: 'app-bookinglist',
  imports: [UiModule, BookingCalendarComponent, BookingCardsComponent],
  templateUrl: './bookinglist.page.html',
  styleUrl: './bookinglist.page.scss',
})
export class BookinglistPage {
  readonly gv = inject(GlobalVarService);
  readonly db = inject(Database);
  readonly nav = inject(NavController);
  readonly dialogs = inject(Dialogs);
  readonly functions = inject(CloudFunctions);
  readonly held = new Held(inject(DestroyRef));

  readonly settings = inject(Cloud).settings;
  readonly messages = bookingMessages();
  private readonly authdata = inject(AuthDataService);
  private readonly storage = inject(DeviceStorage);

  shopkey = '';
  /** Absent until the page may be shown. */
  shopdata?: Shop;
  viewmode: 'calendar' | 'table' = 'calendar';
  /** Stands in the title for a moment after a switch. */
  viewName = '';
  calendarViewtype: CalendarViewtype = 'timeGridWeek';
  startDay = MONDAY;
  range?: CalendarRange;
  hours = USUAL_HOURS;
  minimumHeight = true;
  /** What is shown may be out of date. */
  isStale = false;

  /** All of the range, and those that pass the filters. */
  loaded: KeyedBooking[] = [];
  booklist: KeyedBooking[] = [];
  booklistCount = dataCount([]);
  activeState?: BookingState;
  activeValue?: 'checkedIn';
  includeCancelled = false;

  protected readonly stateFilters = chips;

  async ionViewWillEnter() {
    const [user, shop, view, startDay] = await this.held.latest(
      'start',
      Promise.all([
        this.authdata.knownUser(),
        this.authdata.knownShop(),
        this.storage.get(LAST_VIEW),
        this.storage.get('startDay_saleresult'),
      ]),
    );
    const { disablePOSAccess, disableBookingAccess } = user?.shopPermission ?? {};
    const isBarred = !isOwner(user?.shopowner) && (disablePOSAccess || disableBookingAccess);
    if (isBarred) this.messages.toast('No permission to access');
    if (!shop || isBarred) return void this.nav.navigateRoot('/home');

    this.shopkey = shop.id;
    this.shopdata = shop.data;
    if (view && VIEWS.includes(view)) this.calendarViewtype = view;
    if (Number(startDay) >= 1 && Number(startDay) <= 6) this.startDay = Number(startDay);
    // Back from the booking page, the calendar stands where it stood and does not tell its range again.
    if (this.range) this.getdata(this.range.start, this.range.end);

    const saved = this.gv.bookingconfirmletter;
    this.gv.bookingconfirmletter = undefined;
    if (saved?.shopkey === this.shopkey) void this.askEmailsend(saved);
  }

  ionViewWillLeave() {
    this.held.releaseAll();
  }

  handleChangeDate(range: CalendarRange) {
    const { start, end, type } = this.range ?? {};
    // Widening the hours tells the same range again.
    if (range.start === start && range.end === end && range.type === type) return;
    this.range = range;
    this.calendarViewtype = range.type;
    this.storage.save(LAST_VIEW, range.type);
    this.activeState = this.activeValue = undefined;
    this.getdata(range.start, range.end);
  }

  getdata(start: number, end: number) {
    this.held.open('bookings', () =>
      keepWatching(this.db, bookingsBetween(this.shopkey, start, end), {
        next: ({ docs }) => {
          this.loaded = docs.map(keyed);
          this.calendarRender();
        },
        live: isLive => this.held.after('stale', isLive ? 0 : STALE_AFTER_MS, () => (this.isStale = !isLive)),
      }),
    );
  }

  calendarRender() {
    this.booklist = this.loaded.filter(booking => passes(booking, this));
    this.booklistCount = dataCount(this.booklist);
    this.hours = widened(this.hours, this.booklist, bookingLength(this.shopdata?.bookingOption));
    this.minimumHeight = needsTallRows(this.booklist);
  }

  selectActiveState(state: BookingState) {
    this.activeState = this.activeState === state ? undefined : state;
    this.activeValue = undefined;
    this.calendarRender();
  }

  selectActiveValue(value: 'checkedIn') {
    this.activeValue = this.activeValue === value ? undefined : value;
    this.activeState = undefined;
    this.calendarRender();
  }

  toggleIncludeCancelled() {
    this.includeCancelled = !this.includeCancelled;
    this.calendarRender();
  }

  handleDrop(moved: MovedBooking) {
    return actions.changeDate(this, moved);
  }

  handleResize(moved: MovedBooking) {
    return actions.changeEnd(this, moved);
  }

  handleEventClick(booking: KeyedBooking) {
    return booking.type === 'block' ? actions.blockBooking(this, booking) : actions.openbookingdetail(this, booking);
  }

  handleDateClick({ value, isWholeDay }: { value: number; isWholeDay: boolean }) {
    this.gv.bookingpredata = { bookingdate: bookingDate(value, isWholeDay ? undefined : value + HOUR_MS) };
    return this.addBooking();
  }

  askEmailsend(booking: KeyedBooking) {
    return actions.askEmailsend(this, booking);
  }

  addBooking() {
    return this.openBookingPage(this.shopkey);
  }

  goedit({ shopkey, key }: KeyedBooking) {
    return this.openBookingPage(shopkey, key);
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
