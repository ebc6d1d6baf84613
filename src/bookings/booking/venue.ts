import { inject } from '@angular/core';
import { Database } from '#platform';
import { type BookingOptions, type Shop, shopPath, type TableCell } from '#records';
import { bookingNow, bookingOptionsOf, dayOfBooking } from '#records/bookings';
import { floorOf } from '../floor/tables';
import { type Offered, offeredDates } from './rules/dates';

/** The shop in which a table is booked: its options, its tables and the dates that it offers. */
export class Venue {
  private readonly db = inject(Database);
  shopkey = '';
  shop: Shop = {};
  bookingOption: BookingOptions = {};
  gridTables: TableCell[] = [];
  selectableDates: Offered[] = [];
  /** The person at the screen works here. */
  shopmember = false;

  get today() {
    return dayOfBooking(bookingNow(this.shop, new Date()));
  }

  get useBooktime() {
    return !!this.bookingOption.useBooktime;
  }

  get choosesTables() {
    return this.useBooktime && !this.bookingOption.tablebookingOff;
  }

  /** 0 where a booking takes one table. */
  get mostTables() {
    const most = Number(this.bookingOption.tableMultiSelectable);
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
    this.selectableDates = offeredDates(this.bookingOption, this.shop.openhours, this.today);
  }
}
