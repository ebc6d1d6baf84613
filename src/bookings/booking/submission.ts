import { inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { GlobalVarService } from '#app';
import { Database, deleteField, type Held, serverTime, type WriteOutcome } from '#platform';
import { type Booking, bookingPath, BookingState, type KeyedBooking, isEqual, mergedRecord } from '#records';
import { bookingDate, bookingLength, depositFor, partySize, tablesOf } from '#records/bookings';
import { askOnce } from '#ui';
import type { Choice } from './choice';
import type { DepositOrder, DepositPayment } from './deposit/deposit-payment';
import type { BookingForm } from './form';
import type { Seating } from './seating';
import type { Sending } from './sending';

const TAKEN = 'Somebody else has just booked this. Please choose another time or table.';
const PAID_EARLIER = {
  header: 'Already paid',
  message:
    'An earlier payment with this mobile number went through, and this is its booking. Nothing was charged now. If you want another booking, please go back and choose a time.',
  buttons: ['Ok'],
};

const visitOf = (booking: Booking) => {
  const { name, bookingdate, adults, children } = booking;
  return [name, bookingdate.value, adults, children, tablesOf(booking).map(({ tblno }) => tblno)];
};

/** Sends a new booking, after its deposit if one is due, or the changes or the cancellation of a stored one. */
export class Submission {
  private readonly db = inject(Database);
  private readonly gv = inject(GlobalVarService);
  private readonly nav = inject(NavController);
  /** Chosen ahead, so that a second try after a lost answer makes no second booking. */
  newKey = this.db.newId();

  constructor(
    private readonly form: BookingForm,
    private readonly choice: Choice,
    private readonly seating: Seating,
    private readonly deposit: DepositPayment,
    private readonly sending: Sending,
    private readonly held: Held,
  ) {}

  /** The deposit that a new booking costs. */
  get price() {
    return this.form.bookingkey ? undefined : depositFor(this.form.bookingOption, this.form.booking);
  }

  get walletLabel() {
    return `${this.form.shop.name} Deposit (${partySize(this.form.booking)} person)`;
  }

  get hasTimeAndContact() {
    const { name, contact } = this.form.booking;
    return !!this.choice.bookingdate && !!name.trim() && !!contact.trim();
  }

  async submit() {
    if (this.price && this.deposit.payment !== 'later') {
      const order = this.walletOrder();
      if (order) await this.deposit.pay(order);
      return;
    }
    const filledIn = this.filledIn();
    if (!filledIn) return;
    const { bookingkey, bookingCopied } = this.form;
    await this.sending.attempt('The booking was not sent.', () =>
      bookingkey && bookingCopied ? this.amend(bookingkey, bookingCopied, filledIn) : this.submitfunc(this.newBooking(filledIn)),
    );
  }

  /** Fixes the booking for a payment: whatever happens to the form meanwhile, this is what is paid for. */
  readonly walletOrder = (): DepositOrder | undefined => {
    const [filledIn, price, key] = [this.filledIn(), this.price, this.newKey];
    if (!filledIn || !price) return undefined;
    this.held.release('sent');
    const booking = this.newBooking(filledIn);
    return {
      key,
      booking,
      price,
      paid: stored => {
        this.created(stored);
        // Somebody else with the same number would take it for his own.
        if (!isEqual(visitOf(stored), visitOf(booking))) void this.form.messages.alert(PAID_EARLIER);
      },
      outdated: () => void this.form.reloadShop(),
    };
  };

  async prepareDeposit() {
    if (!this.price) return;
    const key = this.newKey;
    const paid = await this.deposit.prepare(this.form.shopkey);
    // He may have booked meanwhile.
    if (paid && this.newKey === key) this.sending.showResult(paid);
  }

  /** What the form holds; or nothing, after a toast that says what is missing. */
  private filledIn() {
    const { bookingdate } = this.choice;
    const { name, contact, email, ...others } = this.form.booking;
    const refuse = (why: string) => void this.form.messages.toast(why);
    const lacksTable = this.form.choosesTables && !this.choice.selectedtableList.length && this.choice.hasFreeTable;
    if (this.choice.isLost && (!bookingdate || lacksTable)) return refuse(TAKEN);
    if (!bookingdate) return refuse('Please select date and time to book');
    if (this.form.comesTooLate(bookingdate.value)) return refuse('This time has passed. Please choose another.');
    if (lacksTable) return refuse('Please select a table');
    if (this.seating.misfit) return refuse(this.seating.misfit);

    const { value, endvalue = value + bookingLength(this.form.bookingOption) } = bookingdate;
    const { shopmember } = this.form;
    return {
      ...others,
      name: name.trim(),
      contact: contact.trim(),
      email: email.trim(),
      bookingdate: bookingDate(value, endvalue),
      ...this.seating.tableFields,
      bookby: {
        uid: this.gv.user?.uid ?? null,
        name: this.gv.user?.name ?? null,
        shopmember,
        ...(this.form.bookingkey && !shopmember && { amendId: this.db.newId() }),
      },
    };
  }

  private newBooking(filledIn: Omit<Booking, 'shopkey' | 'state'>): Booking {
    const { shopkey, shop, shopmember } = this.form;
    const state = shopmember ? BookingState.confirmed : BookingState.pending;
    return { ...filledIn, shopkey, shopname: shop.name ?? '', state };
  }

  private async submitfunc(booking: Booking) {
    const key = this.newKey;
    const record = { ...booking, createdDate: serverTime() };
    if (this.form.shopmember) return this.created({ ...booking, key }, await this.db.set(bookingPath(key), record));

    await this.sending.writeAsGuest(key, {
      write: async transaction => {
        const stored = await transaction.get(bookingPath(key));
        if (!stored) transaction.set(bookingPath(key), record);
        return stored ?? booking;
      },
      isIn: () => true,
      arrived: stored => this.created({ ...stored, key }),
    });
  }

  private created(booking: KeyedBooking, outcome?: WriteOutcome) {
    this.newKey = this.db.newId();
    if (this.form.shopmember) void this.sending.handOver(booking, outcome);
    else this.sending.showResult(booking);
  }

  private async amend(key: string, stored: Booking, fields: Omit<Booking, 'shopkey' | 'state'>) {
    const changes = {
      ...fields,
      table: fields.table ?? deleteField(),
      tableName: fields.tableName ?? deleteField(),
      tablelist: fields.tablelist ?? deleteField(),
      bookablePeople: fields.table ? fields.bookablePeople : deleteField(),
      minimumPeople: fields.table ? fields.minimumPeople : deleteField(),
    };
    const amended = { ...stored, table: undefined, tableName: undefined, tablelist: undefined, ...fields };
    if (this.form.shopmember) return this.amendAsStaff(key, stored, amended);

    const state = BookingState.amendRequested;
    await this.sending.writeAsGuest(key, {
      write: async transaction => {
        transaction.update(bookingPath(key), { ...changes, state });
        return { ...amended, state };
      },
      isIn: ({ bookby }) => bookby?.amendId === fields.bookby?.amendId,
      arrived: now => {
        this.form.edit = 'edit';
        this.form.bookingCopied = now;
        this.choice.countRoom();
        this.sending.showResult(now);
      },
    });
  }

  /** The guest may have changed the booking too since it was opened here. An end that was dragged on the calendar stays with its time. */
  private async amendAsStaff(key: string, opened: Booking, amended: Booking) {
    if (amended.bookingdate.value === opened.bookingdate.value) amended.bookingdate = opened.bookingdate;
    const merged = await this.db.transaction(async transaction => {
      const stored = (await transaction.get(bookingPath(key))) ?? opened;
      const booking = mergedRecord(amended, opened, stored);
      transaction.set(bookingPath(key), booking);
      return booking;
    });
    await this.sending.handOver({ ...merged, key });
  }

  /** Gives false when it was tried and failed. */
  async cancelrequest(): Promise<boolean> {
    const { bookingkey: key, bookingCopied: booking, routeId, code } = this.form;
    if (!key || !booking || this.held.has('cancel')) return true;
    const sure = await askOnce(this.held, 'cancel', () =>
      this.form.messages.confirm({ header: 'Are you sure to cancel this booking?', cancel: 'No', ok: 'Yes, please' }),
    );
    if (sure) return this.sending.attempt('The booking was not cancelled.', () => this.cancel({ ...booking, key }));
    // A cancel link has no form to come back to.
    if (sure === false && routeId === 'cc') await this.nav.navigateRoot(`/bk/${booking.shopkey}/${key}`, { queryParams: { code } });
    return true;
  }

  private async cancel(booking: KeyedBooking) {
    const path = bookingPath(booking.key);
    const { cancelled, cancelRequested } = BookingState;
    if (this.form.shopmember) {
      await this.db.transaction(async transaction => transaction.update(path, { state: cancelled }));
      return this.sending.handOver({ ...booking, state: cancelled });
    }

    await this.sending.writeAsGuest(booking.key, {
      write: async transaction => {
        if ((await transaction.get(path))?.state !== cancelled) transaction.update(path, { state: cancelRequested });
        return booking;
      },
      isIn: ({ state }) => state === cancelled || state === cancelRequested,
      arrived: () => {
        this.form.edit = 'cancel';
        this.sending.showResult(booking);
      },
    });
  }
}
