import { Component, type OnDestroy } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, GlobalVarService, ServerTimeService } from '#app';
import { CloudFunctions, Database, Held, Shell } from '#platform';
import { Maps } from '#platform/maps';
import { type Coordinates, type DeliveryJob, DeliveryStatus, type Order, OrderState } from '#records';
import { Dialogs, Messages } from '#ui';
import { UiModule } from '#ui/controls';
import { copyClipboard, dial } from '#ui/dial';
import * as accepted from './accepted';
import * as contacts from './drive/contacts';
import { DriveComponent } from './drive/drive.component';
import * as endings from './drive/endings';
import * as progress from './drive/progress';
import * as duty from './duty';
import type { Job } from './job';
import { DriverMapComponent, type ShownRoute } from './map/driver-map.component';
import * as search from './search/search';
import { SearchComponent } from './search/search.component';
import { stepOf } from './steps';

/**
 * Where a driver looks for jobs and runs them. What it shows follows the stored jobs and orders, with this device's queued
 * writes, so it goes on at the same step after a restart or without a network.
 */
@Component({
  selector: 'app-driver',
  imports: [UiModule, DriveComponent, DriverMapComponent, SearchComponent],
  templateUrl: './driver.page.html',
  styleUrl: './driver.page.scss',
  host: { class: 'sv-dark' },
})
export class DriverPage implements OnDestroy {
  readonly held = new Held();
  /** What belongs to the job in hand. */
  readonly heldForJob = new Held();
  readonly messages: Messages;

  /** Where the driver is, in degrees. */
  curlat: number | null = null;
  curlng: number | null = null;
  /** The device has refused its position, or found none. */
  positionFailed = false;
  /** The ticks that have brought a position. */
  count = 0;
  /** This page has put the driver on duty. */
  ondrive = false;
  /** How far the server's clock, which stamps orders and notices, is ahead of the device's, in ms. */
  clockOffset = 0;

  /** The open jobs on offer, and the point around which they were looked for. */
  deliveryitem: Job[] = [];
  searchCentre?: Coordinates;
  accepting?: string;
  todayearning = 0;
  lastdata?: DeliveryJob;

  /** Absent until they are known. */
  acceptedList?: Job[];
  /** The jobs that this page has completed or given up, or whose cancellation it has told. */
  readonly ended = new Set<string>();
  /** The job in hand, and its order. */
  item?: Job;
  order?: Order;
  reachedShop = false;
  /** The customer has been told that the driver is near. */
  announced = false;
  distanceupdate = 0;
  estimatetime?: Date;
  mapview = false;
  shownRoute?: ShownRoute;

  constructor(
    readonly gv: GlobalVarService,
    readonly authdata: AuthDataService,
    readonly db: Database,
    readonly functions: CloudFunctions,
    readonly maps: Maps,
    readonly shell: Shell,
    readonly serverTime: ServerTimeService,
    readonly dialogs: Dialogs,
    readonly nav: NavController,
    readonly route: ActivatedRoute,
    messages: Messages,
  ) {
    this.messages = messages.withDefaults({ toast: { duration: 3000 } });
  }

  get position(): Coordinates | undefined {
    return this.curlat === null || this.curlng === null ? undefined : { latitude: this.curlat, longitude: this.curlng };
  }

  get isDriving() {
    return !!this.item;
  }

  /** Developers go on looking while they drive. */
  get isSearching() {
    return !this.isDriving || !!this.gv.user?.developer;
  }

  get deliverystatus(): DeliveryStatus {
    return this.item ? stepOf(this.item.status, this.order?.detail, this.reachedShop) : DeliveryStatus.open;
  }

  get orderstate(): OrderState {
    if (this.item && this.item.status >= DeliveryStatus.pickedUp) return OrderState.done;
    return this.order?.detail.state ?? OrderState.awaitingDriver;
  }

  ionViewWillEnter() {
    return duty.enter(this);
  }

  ionViewWillLeave() {
    if (this.item) void endings.dangerToast(this);
    duty.leave(this);
  }

  ngOnDestroy() {
    duty.leave(this);
  }

  // Position and duty

  getposition() {
    return duty.getposition(this);
  }

  showlocation() {
    return duty.showlocation(this);
  }

  endDrive() {
    return duty.endDrive(this);
  }

  // Finding a job

  listendelivery() {
    search.listendelivery(this);
  }

  godrive(job: Job) {
    return search.godrive(this, job);
  }

  getdriverdata() {
    search.followEarnings(this);
  }

  chkdriverhasdelivery() {
    accepted.followAccepted(this);
  }

  takeInHand(job: Job) {
    accepted.takeInHand(this, job);
  }

  selectAccetedDelivery() {
    return accepted.selectAccetedDelivery(this);
  }

  // Running it

  pickedup() {
    return progress.pickedup(this);
  }

  sureComplete() {
    return endings.sureComplete(this);
  }

  canceldelivery() {
    return endings.canceldelivery(this);
  }

  sendWaitingFood() {
    return contacts.sendWaitingFood(this);
  }

  sendArrivalNoti() {
    return contacts.sendArrivalNoti(this);
  }

  call(contact: string | null | undefined) {
    dial(this, contact);
  }

  contactTo(contact: string | null | undefined) {
    return contacts.contactTo(this, contact);
  }

  copyClipboard(text: string) {
    return copyClipboard(this, text);
  }

  torestaurant() {
    return progress.showRoute(this, 'Restaurant');
  }

  todestination() {
    return progress.showRoute(this, 'Customer');
  }
}
