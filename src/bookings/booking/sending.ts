import { inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { GlobalVarService } from '#app';
import { CloudFunctions, Database, errorCode, type Held, keepWatchingDoc, type Transaction, type WriteOutcome } from '#platform';
import { type Booking, bookingPath, type KeyedBooking } from '#records';
import { tellFailure, tellIfQueued } from '#ui';
import type { BookingForm } from './form';

interface GuestWrite {
  write: (transaction: Transaction) => Promise<Booking>;
  /** Whether it has arrived, going by what is stored. */
  isIn: (stored: Booking) => boolean;
  arrived: (stored: Booking) => void;
}

/** How bookings are written. One that staff take by phone may wait on the device; a guest is told of nothing that the shop does not have. */
export class Sending {
  private readonly db = inject(Database);
  private readonly functions = inject(CloudFunctions);
  private readonly gv = inject(GlobalVarService);
  private readonly nav = inject(NavController);
  isSubmitting = false;

  constructor(
    private readonly form: BookingForm,
    private readonly held: Held,
    /** What a guest sees in the end. */
    readonly showResult: (booking: Booking) => void,
  ) {}

  /** One write at a time. Gives whether it worked, and tells the person when it did not. */
  async attempt(whatFailed: string, write: () => Promise<void>): Promise<boolean> {
    if (this.isSubmitting) return false;
    this.isSubmitting = true;
    try {
      await write();
      return true;
    } catch (error) {
      const { messages, shop, shopmember } = this.form;
      // A paid booking stays as it is once its deposit is used or the evening has begun, and others only change by their mail's link. New ones
      // are refused when the shop has had too many requests, or takes none by now.
      if (!shopmember && errorCode(error)?.endsWith('permission-denied')) {
        const number = shop.contact ? `: ${shop.contact}` : '.';
        messages.toast(`${whatFailed} Please call the restaurant${number}`, { color: 'danger', duration: 10_000 });
      } else tellFailure(messages, whatFailed, error);
      // The shop may have closed its bookings, or begun to take deposits, since the page was opened.
      void this.form.reloadShop();
      return false;
    } finally {
      this.isSubmitting = false;
    }
  }

  /**
   * The answer may be lost on what is stored: a guest would then find the table taken, by nobody else. So the booking itself
   * is listened to, which tells as soon as the server can be heard again.
   */
  async writeAsGuest(key: string, { write, isIn, arrived }: GuestWrite) {
    const isStored = new Promise<Booking>(resolve =>
      this.held.open('sent', () =>
        keepWatchingDoc(this.db, bookingPath(key), { next: stored => stored && isIn(stored) && resolve(stored) }),
      ),
    );
    const writing = this.open(key).then(() => this.db.transaction(write));
    const told = Promise.any([isStored, writing]).then(stored => {
      this.held.release('sent');
      arrived(stored);
    });
    await Promise.race([told, writing.then(() => told)]);
  }

  private async open(bookingkey: string) {
    const { code } = this.form;
    if (code) await this.functions.call('openBooking', { bookingkey, code });
  }

  /** Staff go back to where they came from. The calendar then offers the guest's mail, and says so if it does not go out. */
  async handOver(booking: KeyedBooking, outcome: WriteOutcome = 'stored') {
    tellIfQueued(this.form.messages, outcome);
    if (booking.email) this.gv.bookingconfirmletter = booking;
    if (!(await this.nav.pop())) await this.nav.navigateRoot('/bookinglist');
  }
}
