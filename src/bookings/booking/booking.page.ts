import { DecimalPipe, NgTemplateOutlet } from '@angular/common';
import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonBackButton } from '@ionic/angular/ion-back-button';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonText } from '@ionic/angular/ion-text';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, GlobalVarService } from '#app';
import { Database, Held } from '#platform';
import { type Booking, bookingPath, BookingState, shopPath } from '#records';
import { adultsWord, childrenWord, dayOfBooking, slotText, timeOfBooking } from '#records/bookings';
import { Dialogs, PictureDirective, useIcons } from '#ui';
import { EmptyStateComponent } from '#ui/empty-state';
import { settingModal } from '../dialogs';
import { BookingFloorComponent } from '../floor/floor.component';
import { seatsText } from '../floor/tables';
import { peopleText } from '../wording';
import { Choice } from './choice';
import { DepositComponent } from './deposit/deposit.component';
import { DepositPayment } from './deposit/deposit-payment';
import { BookingForm } from './form';
import * as bookingIcons from './icons';
import { BookingResultComponent } from './result.component';
import { stripText } from './rules/dates';
import { Seating } from './seating';
import { Sending } from './sending';
import { Submission } from './submission';

useIcons(bookingIcons);

/** Guests open this page cold, on a phone, so it carries only the controls that it shows. */
const controls = [
  IonBackButton,
  IonBadge,
  IonButton,
  IonButtons,
  IonContent,
  IonHeader,
  IonIcon,
  IonInput,
  IonItem,
  IonLabel,
  IonList,
  IonSpinner,
  IonText,
  IonTitle,
  IonToolbar,
];

const WIDE_FROM = 940;
const LINKS = ['ed', 'cc'];

/** Where a table is booked, and a booking amended or cancelled: by a guest without an account, or by the shop's staff. */
@Component({
  selector: 'app-booking',
  imports: [
    controls,
    DecimalPipe,
    NgTemplateOutlet,
    FormsModule,
    EmptyStateComponent,
    BookingFloorComponent,
    BookingResultComponent,
    DepositComponent,
    PictureDirective,
  ],
  templateUrl: './booking.page.html',
  styleUrl: './booking.page.scss',
  host: { '(window:resize)': 'resized()' },
})
export class BookingPage implements OnInit {
  readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly db = inject(Database);
  private readonly dialogs = inject(Dialogs);
  private readonly nav = inject(NavController);
  private readonly held = new Held(inject(DestroyRef));

  readonly form = new BookingForm();
  readonly sending = new Sending(this.form, this.held, booking => this.showResult(booking));
  readonly choice = new Choice(this.form, this.sending, this.held);
  readonly seating = new Seating(this.form, this.choice);
  readonly deposit = new DepositPayment(this.held);
  readonly submission = new Submission(this.form, this.choice, this.seating, this.deposit, this.sending, this.held);

  readonly backrouter = this.gv.backrouter;
  mode: 'main' | 'submitted' = 'main';
  shoploading = true;
  shopinfoDisplay = false;
  /** The booking does not exist. */
  nodata = false;
  trouble?: 'no shop' | 'not loaded';
  /** What the result view tells of. */
  submitted?: Booking;

  protected readonly words = { adultsWord, childrenWord, peopleText, seatsText, slotText, stripText };

  async ngOnInit() {
    const { gv, form, choice } = this;
    const handedOver = gv.bookingpredata?.bookingdate;
    gv.bookingpredata = undefined;
    this.trouble = undefined;
    try {
      await this.held.latest('loading', Promise.all([this.authdata.knownUser(), this.getbookingdata().then(() => this.getshopdata())]));
    } catch (error) {
      console.warn('The booking page did not load.', error);
      this.trouble = 'not loaded';
    }
    if (this.nodata || this.trouble) return;

    form.shopmember = form.routeId === gv.user?.shopkey && form.routeId === form.shopkey;
    if (form.bookingCopied) return form.routeId === 'cc' ? this.askToCancel(form.bookingCopied) : this.showForm(form.bookingCopied);

    this.shoploading = false;
    form.checkGuestLimit();
    const hasTime = handedOver?.endvalue !== undefined;
    choice.datechanged(handedOver && dayOfBooking(handedOver.value), hasTime ? timeOfBooking(handedOver.value) : undefined);
    if (!form.useBooktime && hasTime) choice.bookingdate = handedOver;
    await this.submission.prepareDeposit();
  }

  resized() {
    this.gv.splitview = window.innerWidth > WIDE_FROM;
  }

  private async getbookingdata() {
    const { form } = this;
    if (!form.bookingkey) return;
    form.bookingCopied = await this.db.get(bookingPath(form.bookingkey));
    this.nodata = !form.bookingCopied || form.bookingCopied.type === 'block';
  }

  /** A booking is amended by its own shop's options, whatever shop the address names. */
  private async getshopdata() {
    if (this.nodata) return;
    const shopkey = this.form.bookingCopied?.shopkey ?? this.form.routeId;
    const shop = LINKS.includes(shopkey) ? undefined : await this.db.get(shopPath(shopkey));
    if (!shop) return void (this.trouble = 'no shop');
    this.form.shopkey = shopkey;
    this.form.adoptShop(shop);
  }

  private async askToCancel(booking: Booking) {
    if (booking.state === BookingState.cancelled) {
      this.form.edit = 'cancel';
      return this.showResult(booking);
    }
    const isDone = await this.submission.cancelrequest();
    // The answer may only be late, and then shows over the form.
    if (!isDone && this.shoploading) this.showForm(booking);
  }

  private showForm(stored: Booking) {
    this.shoploading = false;
    this.form.fillIn(stored);
    this.choice.datechanged(dayOfBooking(stored.bookingdate.value), timeOfBooking(stored.bookingdate.value));
    if (!this.form.useBooktime) this.choice.bookingdate = stored.bookingdate;
  }

  private showResult(booking: Booking) {
    this.submitted = booking;
    this.mode = 'submitted';
    if (this.shoploading) this.showForm(booking);
  }

  /** The next booking needs a time of its own: one more tap would send the same again. */
  backToForm() {
    this.mode = 'main';
    if (!this.form.bookingkey) this.choice.datechanged(this.choice.day);
  }

  get canSetUp() {
    return !!this.form.shopkey && (this.gv.user?.shopkey === this.form.shopkey || !!this.gv.user?.admin);
  }

  async opensetting() {
    const { form } = this;
    const { data } = await this.dialogs.open(this.held, settingModal, { shopkey: form.shopkey });
    if (!data) return;
    form.adoptShop({ ...form.shop, bookingOption: data.bookingOption, gridSet: data.gridTables });
    this.form.checkGuestLimit();
    this.choice.datechanged(undefined);
  }

  goHome() {
    return this.nav.navigateRoot('/home');
  }
}
