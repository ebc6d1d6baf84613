import { inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { type Booking, emailError } from '#records';
import { bookingMessages } from '../messages';
import { type Bounds, withinBounds } from './rules/party';
import type { Venue } from './venue';

/** The booking as it is typed and, when one is amended, as it is stored. */
export class BookingForm {
  private readonly messages = bookingMessages();
  private readonly params = inject(ActivatedRoute).snapshot.paramMap;
  /** The shop's key; in a mail's links "ed" to amend or "cc" to cancel. */
  readonly routeId = this.params.get('id') ?? '';
  readonly bookingkey = this.params.get('cd');
  edit: 'edit' | 'cancel' | null = this.bookingkey ? 'edit' : null;
  /** The booking that is being amended, as it is stored. */
  bookingCopied?: Booking;
  readonly booking = { name: '', contact: '', email: '', note: '', adults: 1, children: 0 };
  emailError: boolean | string = false;

  constructor(private readonly venue: Venue) {}

  fillIn({ name = '', contact = '', email, note, adults = 1, children = 0 }: Booking) {
    Object.assign(this.booking, { name, contact, email: email ?? '', note: note ?? '', adults, children });
  }

  /** A new booking starts with the smallest party that the shop takes. */
  checkGuestLimit() {
    const { hasGuestLimit, minGuest } = this.venue.bookingOption;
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
    return !this.venue.shopmember && (!this.booking.email.trim() || !!this.emailError);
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
