import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { Booking } from '#records';
import { byNumber, partyText } from '#records/bookings';

/** What a guest sees after a request, an amendment or a cancellation. */
@Component({
  selector: 'app-booking-result',
  imports: [IonIcon],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { role: 'status' },
  template: `
    <ion-icon name="send" color="danger" aria-hidden="true" />
    <strong>{{ booking().name }}</strong>
    @if (edit() === 'cancel') {
      <h1>Your booking has been cancelled<i>!</i></h1>
      <p>Thank you for using our booking system.</p>
    } @else {
      <h1>Your booking has been {{ edit() ? 'amended' : 'requested' }}<i>!</i></h1>
      <p>Once it confirm by restaurant<br />You will receive confirm email.</p>
      <div class="sv-card">
        <strong>{{ booking().shopname }}</strong>
        <h2>{{ booking().bookingdate.text }}</h2>
        @if (tables(); as tables) {
          <span
            >Table. <b>{{ tables }}</b></span
          >
        } @else if (booking().tableName; as name) {
          <span>{{ name }} Table</span>
        } @else if (booking().table; as table) {
          <span>Table No. {{ table }}</span>
        }
        <span>{{ party() }}</span>
      </div>
      <p class="sv-help">* We will send confirm email you as soon as you get confirmed the booking.</p>
    }
  `,
  styles: `
    :host,
    .sv-card {
      display: grid;
      gap: var(--sv-8);
      justify-items: center;
      text-align: center;
      overflow-wrap: anywhere;
    }
    ion-icon {
      margin: var(--sv-32) 0 var(--sv-8);
      font-size: var(--sv-3xl);
    }
    strong {
      font-size: var(--sv-l);
      color: var(--ion-color-danger);
    }
    h1,
    h2 {
      font-size: var(--sv-xl);
      font-weight: 750;
    }
    p {
      color: var(--sv-text-2);
    }
    .sv-card {
      width: 100%;
      margin-top: var(--sv-16);
      padding-block: var(--sv-24);
    }
  `,
})
export class BookingResultComponent {
  readonly booking = input.required<Booking>();
  readonly edit = input<'edit' | 'cancel' | null>(null);

  readonly party = computed(() => partyText(this.booking()));
  readonly tables = computed(() =>
    byNumber(this.booking().tablelist)
      .map(({ tblno, name }) => tblno || name)
      .join(', '),
  );
}
