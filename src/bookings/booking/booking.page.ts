import { DecimalPipe, NgTemplateOutlet } from '@angular/common';
import { Component, inject, type OnDestroy, type OnInit } from '@angular/core';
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
import { ActivatedRoute } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, GlobalVarService } from '#app';
import { Database, Held } from '#platform';
import {
  type BookedTable,
  type Booking,
  type BookingDate,
  type BookingOptions,
  emailError,
  isSameTable,
  type Shop,
  type TableCell,
} from '#records';
import { depositFor, partySize, slotText, type Stay } from '#records/bookings';
import { Dialogs, useIcons } from '#ui';
import { EmptyStateComponent } from '#ui/empty-state';
import { BookingFloorComponent } from '../floor/floor.component';
import { isBookable, seatsText } from '../floor/tables';
import { bookingMessages } from '../messages';
import { adultsWord, childrenWord, peopleText } from '../wording';
import * as day from './day';
import { DepositComponent } from './deposit/deposit.component';
import { DepositPayment } from './deposit/deposit-payment';
import * as bookingIcons from './icons';
import * as loading from './loading';
import { BookingResultComponent } from './result.component';
import { type Offered, stripText } from './rules/dates';
import { canAdjustGuestCount } from './rules/party';
import type { Slot } from './rules/room';
import * as seating from './seating';
import * as submission from './submission';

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
  ],
  providers: [DepositPayment],
  templateUrl: './booking.page.html',
  styleUrl: './booking.page.scss',
  host: { '(window:resize)': 'resized()' },
})
export class BookingPage implements OnInit, OnDestroy {
  readonly gv = inject(GlobalVarService);
  readonly authdata = inject(AuthDataService);
  readonly db = inject(Database);
  readonly nav = inject(NavController);
  readonly dialogs = inject(Dialogs);
  readonly deposit = inject(DepositPayment);
  readonly messages = bookingMessages();
  readonly held = new Held();

  private readonly params = inject(ActivatedRoute).snapshot.paramMap;
  /** The shop's key; in a mail's links "ed" to amend or "cc" to cancel. */
  readonly routeId = this.params.get('id') ?? '';
  readonly bookingkey = this.params.get('cd');
  readonly backrouter = this.gv.backrouter;

  mode: 'main' | 'submitted' = 'main';
  edit: 'edit' | 'cancel' | null = this.bookingkey ? 'edit' : null;
  shopmember = false;
  shoploading = true;
  shopinfoDisplay = false;
  /** The booking does not exist. */
  nodata = false;
  trouble?: 'no shop' | 'not loaded';

  shopkey = '';
  shop: Shop = {};
  bookingOption: BookingOptions = {};
  gridTables: TableCell[] = [];
  /** The booking that is being amended, as it is stored. */
  bookingCopied?: Booking;
  /** What the result view tells of. */
  submitted?: Booking;

  // The day

  selectableDates: Offered[] = [];
  /** "2026-07-11" */
  day?: string;
  /** What the day's bookings take. */
  bookinglist?: Stay[];
  bookableList: Slot[][] = [];
  booktimeLoading = false;
  booktimeFailed = false;

  // What the guest has chosen and typed

  bookingdate?: BookingDate;
  selectedtime: string | null = null;
  /** One at most, unless the shop lets guests choose several. */
  selectedtableList: BookedTable[] = [];
  readonly booking = { name: '', contact: '', email: '', note: '', adults: 1, children: 0 };
  emailError: boolean | string = false;
  isSubmitting = false;
  /** Chosen ahead, so that a second try after a lost answer makes no second booking. */
  newKey = this.db.newId();

  protected readonly words = { adultsWord, childrenWord, peopleText, seatsText, slotText, stripText };

  ngOnInit() {
    return loading.start(this);
  }

  ngOnDestroy() {
    this.held.releaseAll();
  }

  resized() {
    this.gv.splitview = window.innerWidth > WIDE_FROM;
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

  get selectedSlot(): Slot | undefined {
    return this.bookableList.flat().find(({ time }) => time === this.selectedtime);
  }

  get selectedDateIndex() {
    return day.getdateindex(this);
  }

  /** The deposit that a new booking costs. */
  get price() {
    return this.bookingkey ? undefined : depositFor(this.bookingOption, this.booking);
  }

  get walletLabel() {
    return `${this.shop.name} Deposit (${partySize(this.booking)} person)`;
  }

  get canSetUp() {
    return !!this.shopkey && (this.gv.user?.shopkey === this.shopkey || !!this.gv.user?.admin);
  }

  get showsParty() {
    return !this.choosesTables || !!this.bookingkey || this.selectedtableList.length > 0;
  }

  /** The tables of the stored booking, until others are chosen. */
  get formerTables() {
    const { table, tableName, tablelist } = this.bookingCopied ?? {};
    if (this.selectedtableList.some(({ tblno }) => !isSameTable(tblno, table))) return '';
    return tablelist?.map(({ tblno, name }) => tblno || name).join(', ') || tableName || table;
  }

  get hasTimeAndContact() {
    return !!this.bookingdate && !!this.booking.name.trim() && !!this.booking.contact.trim();
  }

  get lacksEmail() {
    return !this.shopmember && (!this.booking.email.trim() || !!this.emailError);
  }

  get emailTypo() {
    return typeof this.emailError === 'string' ? this.emailError : '';
  }

  tableClass(cell: TableCell) {
    if (seating.isTaken(this, cell)) return 'colSelected';
    if (this.selectedtableList.some(({ tblno }) => isSameTable(tblno, cell.tblno))) return 'colSelectedDanger';
    return isBookable(cell) ? 'colWhite' : 'colGray';
  }

  showselection() {
    return day.showselection(this);
  }

  prevDate() {
    day.stepDate(this, -1);
  }

  nextDate() {
    day.stepDate(this, 1);
  }

  datechanged(chosen: string | undefined) {
    day.datechanged(this, chosen);
  }

  timeclick(slot: Slot) {
    seating.timeclick(this, slot);
  }

  selectTablecell(cell: TableCell) {
    seating.selectTablecell(this, cell);
  }

  adjustNumberPeople(step: 1 | -1) {
    seating.adjustNumberPeople(this, step);
  }

  increaseChildren() {
    if (canAdjustGuestCount(this.bookingOption, this.booking, 'children', 1)) this.booking.children++;
  }

  decreaseChildren() {
    if (this.booking.children && canAdjustGuestCount(this.bookingOption, this.booking, 'children', -1)) this.booking.children--;
  }

  emailValidation() {
    this.emailError = emailError(this.booking.email.trim());
  }

  confirmWrongEmail() {
    this.emailError = false;
  }

  toggleShopinfo() {
    this.shopinfoDisplay = !this.shopinfoDisplay;
  }

  submit() {
    return submission.submit(this);
  }

  readonly walletOrder = () => submission.depositOrder(this);

  cancelrequest() {
    return submission.cancelrequest(this);
  }

  blockBookingDay() {
    return submission.blockBookingDay(this);
  }

  opensetting() {
    return loading.opensetting(this);
  }

  backToForm() {
    this.mode = 'main';
  }

  goHome() {
    return this.nav.navigateRoot('/home');
  }
}
