import { inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { Database } from '#platform';
import { type Booking, type BookingOptions, BookingState, emailError, type Shop, shopPath, ShopStatus, type TableCell } from '#records';
import { bookingNow, bookingOptionsOf, dayOfBooking, hasPassed, mostTables, tablesOf } from '#records/bookings';
import { floorOf } from '#records/layout';
import { bookingMessages } from '../messages';
import { type Offered, offeredDates } from './rules/dates';
import { type Bounds, withinBounds } from './rules/party';

/** The shop with its booking options, and the booking: as it is typed and, when one is amended, as it is stored. */
export class BookingForm {
  private readonly db = inject(Database);
  readonly messages = bookingMessages();
  private readonly route = inject(ActivatedRoute).snapshot;
  private readonly params = this.route.paramMap;
  /** The shop's key; in a mail's links "ed" to amend or "cc" to cancel. */
  readonly routeId = this.params.get('id') ?? '';
  readonly bookingkey = this.params.get('cd');
  /** Stands in a mail's links, so that nobody else changes the booking. */
  readonly code = this.route.queryParamMap.get('code');
  edit: 'edit' | 'cancel' | null = this.bookingkey ? 'edit' : null;
  /** The booking that is being amended, as it is stored. */
  bookingCopied?: Booking;
  readonly booking = { name: '', contact: '', email: '', note: '', adults: 1, children: 0 };
  emailError: boolean | string = false;

  shopkey = '';
  shop: Shop = {};
  bookingOption: BookingOptions = {};
  gridTables: TableCell[] = [];
  selectableDates: Offered[] = [];
  /** The person at the screen works here. */
  shopmember = false;

  /** A shop that anybody can found gets no names and numbers from strangers before it is approved. */
  get isPending() {
    return this.shop.status === ShopStatus.pending;
  }

  get today() {
    return dayOfBooking(bookingNow(this.shop, new Date()));
  }

  /** Staff enter whom they have seated, and a guest's booking may keep its time. */
  comesTooLate(start: number) {
    return !this.shopmember && start !== this.bookingCopied?.bookingdate.value && hasPassed(start, this.shop, new Date());
  }

  get useBooktime() {
    return !!this.bookingOption.useBooktime;
  }

  get isCancelled() {
    return this.bookingCopied?.state === BookingState.cancelled;
  }

  get choosesTables() {
    return this.useBooktime && !this.bookingOption.tablebookingOff;
  }

  /** 0 where a booking takes one table. A large party may have more than a guest can choose, and staff give it as many others. */
  get mostTables() {
    const had = this.shopmember && this.bookingCopied ? tablesOf(this.bookingCopied).length : 0;
    const most = Math.max(mostTables(this.bookingOption), had);
    return most > 1 ? most : 0;
  }

  adoptShop(shop: Shop) {
    this.shop = shop;
    this.bookingOption = bookingOptionsOf(shop);
    this.gridTables = floorOf(shop);
    this.offerDates();
  }

  async reloadShop() {
    const shop = await this.db.get(shopPath(this.shopkey)).catch(() => undefined);
    if (shop) this.adoptShop(shop);
  }

  offerDates() {
    const isClosedToday = !this.shopmember && this.shop.status === ShopStatus.temporarilyClosed;
    this.selectableDates = offeredDates(this.bookingOption, this.shop.openhours, this.today).filter(
      ({ value }) => !isClosedToday || value !== this.today,
    );
  }

  fillIn({ name = '', contact = '', email, note, adults = 1, children = 0 }: Booking) {
    Object.assign(this.booking, { name, contact, email: email ?? '', note: note ?? '', adults, children });
  }

  /** A new booking starts with the smallest party that the shop takes. */
  checkGuestLimit() {
    const { hasGuestLimit, minGuest } = this.bookingOption;
    if (!this.bookingkey) Object.assign(this.booking, { adults: (hasGuestLimit && Number(minGuest)) || 1, children: 0 });
  }

  fitParty(bounds: Bounds) {
    this.setAdults(withinBounds(this.booking.adults, bounds));
  }

  setAdults({ adults, why }: { adults: number; why?: string }) {
    this.booking.adults = adults;
    if (why) this.messages.toast(why);
  }

  get lacksEmail() {
    return !this.shopmember && (!this.booking.email.trim() || !!this.emailError);
  }

  get emailTypo() {
    return typeof this.emailError === 'string' ? this.emailError : '';
  }

  emailValidation() {
    this.emailError = emailError(this.booking.email.trim());
  }

  confirmWrongEmail() {
    this.emailError = false;
  }
}
