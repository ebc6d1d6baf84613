import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  input,
  NgZone,
  type OnDestroy,
  type OnInit,
  output,
  signal,
  ViewEncapsulation,
} from '@angular/core';
import { Calendar, type CalendarOptions, type EventApi, type EventContentArg } from '@fullcalendar/core';
import enAu from '@fullcalendar/core/locales/en-au';
import dayGrid from '@fullcalendar/daygrid';
import interaction from '@fullcalendar/interaction';
import timeGrid from '@fullcalendar/timegrid';
import type { KeyedBooking, Shop } from '#records';
import { bookingLength, bookingNow, bookingTimeText, chkDST, chkDSTReverse, timeAfter } from '#records/bookings';
import { entryOf, type Hours, linesOf, monthEntries } from './entries';

export type CalendarViewtype = 'dayGridMonth' | 'timeGridWeek' | 'timeGridDay';

/** What is on screen, in stored times. `current` lies in the month, week or day that is meant. */
export interface CalendarRange {
  type: CalendarViewtype;
  start: number;
  end: number;
  current: number;
}

/** A booking where it was dragged to. */
export interface MovedBooking {
  booking: KeyedBooking;
  start: number;
  end?: number;
  revert(): void;
}

const WIDE_FROM = 940;

const bookingOf = (event: EventApi): KeyedBooking | undefined => event.extendedProps['data'];

/** The grids. They run on UTC and are handed wall times, so the device's zone plays no part. */
@Component({
  selector: 'app-booking-calendar',
  template: '',
  styleUrl: './calendar.component.scss',
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class BookingCalendarComponent implements OnInit, OnDestroy {
  readonly bookings = input.required<KeyedBooking[]>();
  readonly hours = input.required<Hours>();
  readonly shop = input.required<Shop>();
  readonly initialView = input.required<CalendarViewtype>();
  readonly firstDay = input.required<number>();

  readonly ranged = output<CalendarRange>();
  readonly dropped = output<MovedBooking>();
  readonly resized = output<MovedBooking>();
  readonly bookingTapped = output<KeyedBooking>();
  readonly timeTapped = output<{ value: number; isWholeDay: boolean }>();

  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  private readonly zone = inject(NgZone);
  private readonly isMonth = signal(false);
  private readonly entries = computed(() => (this.isMonth() ? monthEntries(this.bookings()) : this.bookings().map(entryOf)));
  private readonly visibleHours = computed(() => ({
    slotMinTime: timeAfter(this.hours().first * 60),
    slotMaxTime: timeAfter(this.hours().last * 60),
  }));
  private calendar?: Calendar;
  private watcher?: ResizeObserver;

  constructor() {
    effect(() => {
      const [events, { slotMinTime, slotMaxTime }] = [this.entries(), this.visibleHours()];
      this.zone.runOutsideAngular(() =>
        this.calendar?.batchRendering(() => {
          this.calendar?.setOption('slotMinTime', slotMinTime);
          this.calendar?.setOption('slotMaxTime', slotMaxTime);
          this.calendar?.setOption('events', events);
        }),
      );
    });
  }

  ngOnInit() {
    this.zone.runOutsideAngular(() => {
      const calendar = (this.calendar = new Calendar(this.element, this.options()));
      calendar.render();
      // The buttons have titles; the arrows in them are read out as nameless pictures.
      for (const arrow of this.element.querySelectorAll('.fc-icon')) arrow.setAttribute('aria-hidden', 'true');
      // A page that is coming in, or lies beneath another, has no size yet.
      this.watcher = new ResizeObserver(() => {
        calendar.setOption('buttonText', buttonText());
        calendar.updateSize();
      });
      this.watcher.observe(this.element);
    });
  }

  ngOnDestroy() {
    this.watcher?.disconnect();
    this.calendar?.destroy();
  }

  private options(): CalendarOptions {
    const now = () => chkDST(bookingNow(this.shop(), new Date()));
    return {
      plugins: [dayGrid, timeGrid, interaction],
      timeZone: 'UTC',
      now,
      locale: enAu,
      initialView: this.initialView(),
      firstDay: this.firstDay(),
      headerToolbar: { start: 'title', end: 'dayGridMonth,timeGridWeek,timeGridDay prev,next' },
      buttonText: buttonText(),
      views: {
        timeGridWeek: { eventMaxStack: isWide() ? 2 : 1, dayHeaderFormat: { weekday: 'short', day: 'numeric' } },
        timeGridDay: { eventMaxStack: isWide() ? 8 : 2 },
        dayGridMonth: { fixedWeekCount: false },
      },
      height: '100%',
      handleWindowResize: false,
      expandRows: true,
      ...this.visibleHours(),
      // Tall rows do not all fit: what comes next is in sight, and stays there from day to day.
      scrollTime: timeAfter(Math.max(now().getUTCHours() - 1, 0) * 60),
      scrollTimeReset: false,
      allDaySlot: false,
      slotEventOverlap: false,
      editable: true,
      longPressDelay: 500,
      eventDisplay: 'block',
      eventInteractive: true,
      moreLinkClick: ({ view }) => (view.type === 'timeGridDay' ? 'popover' : 'timeGridDay'),
      defaultTimedEventDuration: bookingLength(this.shop().bookingOption),
      eventContent: contentOf,
      viewDidMount: ({ el }) => letKeyboardScroll(el.querySelector('.fc-scroller-liquid-absolute')),
      datesSet: ({ view, start, end }) => {
        const range = { start: chkDSTReverse(start), end: chkDSTReverse(end), current: chkDSTReverse(view.currentStart) };
        const type = view.type as CalendarViewtype;
        // The first range is told while the page is being drawn.
        queueMicrotask(() =>
          this.zone.run(() => {
            this.isMonth.set(type === 'dayGridMonth');
            this.ranged.emit({ ...range, type });
          }),
        );
      },
      eventDrop: ({ event, revert }) => this.tellMove(this.dropped, event, revert),
      eventResize: ({ event, revert }) => this.tellMove(this.resized, event, revert),
      dateClick: ({ date, allDay }) => this.zone.run(() => this.timeTapped.emit({ value: chkDSTReverse(date), isWholeDay: allDay })),
      eventClick: ({ event }) => {
        const booking = bookingOf(event);
        if (booking) this.zone.run(() => this.bookingTapped.emit(booking));
        else this.calendar?.changeView('timeGridDay', event.id);
      },
    };
  }

  private tellMove(to: this['dropped'], event: EventApi, revert: () => void) {
    const [booking, { start, end }] = [bookingOf(event), event];
    if (!booking || !start) return;
    const moved = { booking, start: chkDSTReverse(start), end: end ? chkDSTReverse(end) : undefined };
    // Entries that were delivered anew meanwhile are where they belong; taking the drag back would bring the old one in beside them.
    const entries = this.entries();
    this.zone.run(() => to.emit({ ...moved, revert: () => entries === this.entries() && revert() }));
  }
}

const isWide = () => window.innerWidth > WIDE_FROM;
const buttonText = () => (isWide() ? { month: 'Month', week: 'Week', day: 'Day' } : { month: 'M', week: 'W', day: 'D' });

/** Without bookings there is nothing in the grid to tab to. What can be tabbed to must be a part of it, so it is the group of rows that it holds. */
function letKeyboardScroll(scroller: Element | null) {
  scroller?.closest('tbody')?.setAttribute('role', 'presentation');
  scroller?.setAttribute('role', 'rowgroup');
  scroller?.setAttribute('tabindex', '0');
}

/** As text, never as markup: guests wrote it. */
function contentOf({ event, view }: EventContentArg) {
  const booking = bookingOf(event);
  let lines = [event.title];
  if (booking) lines = view.type === 'dayGridMonth' ? [`${bookingTimeText(booking.bookingdate.value)} ${event.title}`] : linesOf(booking);
  return { domNodes: lines.map(textContent => Object.assign(document.createElement('div'), { textContent })) };
}
