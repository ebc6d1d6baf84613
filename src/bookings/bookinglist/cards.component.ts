import { Component, DestroyRef, inject, Input, type OnInit, output } from '@angular/core';
import { IonInfiniteScroll } from '@ionic/angular/ion-infinite-scroll';
import { IonInfiniteScrollContent } from '@ionic/angular/ion-infinite-scroll-content';
import { Database, Held, keepWatching } from '#platform';
import { type Booking, DAY_MS, type KeyedBooking, toDate } from '#records';
import { chkDST, chkDSTReverse, partyText } from '#records/bookings';
import { UiModule } from '#ui/controls';
import type { CalendarRange } from './calendar.component';
import { bookingsBetween, dataCount, getBookingBorder, getStateColor, keyed, passes } from './entries';

type Period = 'month' | 'week' | 'day';

const PAGE = 20;
const periods = { dayGridMonth: 'month', timeGridWeek: 'week', timeGridDay: 'day' } as const;

/** The start of the period that lies `steps` from the one that begins on this day. */
function periodStart(period: Period, day: number, steps: number): number {
  if (period !== 'month') return day + steps * (period === 'week' ? 7 : 1) * DAY_MS;
  const wall = chkDST(day);
  return chkDSTReverse(new Date(Date.UTC(wall.getUTCFullYear(), wall.getUTCMonth() + steps)));
}

/** The developers' table view: the same bookings as cards. */
@Component({
  selector: 'app-booking-cards',
  imports: [UiModule, IonInfiniteScroll, IonInfiniteScrollContent],
  templateUrl: './cards.component.html',
  styleUrl: './cards.component.scss',
})
export class BookingCardsComponent implements OnInit {
  @Input({ required: true }) shopkey = '';
  /** Where the calendar stood. */
  @Input({ required: true }) range!: CalendarRange;
  @Input() includeCancelled = false;
  readonly cancelledToggled = output();

  private readonly db = inject(Database);
  private readonly held = new Held(inject(DestroyRef));

  cardViewType: Period = 'month';
  start = 0;
  end = 0;
  private listItemsCount = PAGE;
  private loaded: KeyedBooking[] = [];

  protected readonly view = { chkDST, dataCount, getBookingBorder, getStateColor, toDate };

  ngOnInit() {
    this.cardViewType = periods[this.range.type];
    this.getdataCard(this.range.current);
  }

  get tablebklist() {
    return this.loaded.filter(booking => passes(booking, this));
  }

  titleOf(booking: Booking) {
    const table = booking.tableName ? ` - ${booking.tableName} table` : booking.table ? ` - Table. ${booking.table}` : '';
    return `${booking.name}(${partyText(booking).toLowerCase()})${table}`;
  }

  getdataCard(day: number) {
    this.start = periodStart(this.cardViewType, day, 0);
    this.end = periodStart(this.cardViewType, day, 1);
    const query = { ...bookingsBetween(this.shopkey, this.start, this.end), limit: this.listItemsCount };
    this.held.open('bookings', () => keepWatching(this.db, query, { next: ({ docs }) => (this.loaded = docs.map(keyed)) }));
  }

  cardViewTypeChanged() {
    this.getdataCard(this.start);
  }

  prevBooking() {
    this.getdataCard(periodStart(this.cardViewType, this.start, -1));
  }

  nextBooking() {
    this.getdataCard(this.end);
  }

  onIonInfinite(scroll: IonInfiniteScroll) {
    this.listItemsCount += PAGE;
    this.getdataCard(this.start);
    this.held.after('scroll', 500, () => void scroll.complete());
  }
}
