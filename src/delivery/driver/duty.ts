import { inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { locationModal } from '#ordering/discovery';
import { Database, serverTime } from '#platform';
import { positionAt } from '#platform/maps';
import { type Coordinates, driverPath, type GeoPosition } from '#records';
import { Dialogs, tellFailure } from '#ui';
import type { Drive } from './drive/drive';
import type { Driver } from './driver';
import type { JobSearch } from './search/search';

/** About every two minutes. */
const TICKS_TO_A_STORED_POSITION = 24;
/** About every half minute. */
const TICKS_TO_NEW_DIRECTIONS = 6;

/** To about a kilometre. Customers learn by the stored position whether a driver is near, and anybody can read it: nobody is to be followed home. */
const roughly = (degrees: number) => Math.round(degrees * 100) / 100;

/** Looks where the driver is, and tells the server whether he is on duty. */
export class Duty {
  private readonly db = inject(Database);
  private readonly dialogs = inject(Dialogs);
  private readonly nav = inject(NavController);
  private readonly route = inject(ActivatedRoute);

  /** The ticks that have brought a position. */
  count = 0;
  /** The device has refused its position, or found none. */
  positionFailed = false;
  /** This page has put the driver on duty. */
  ondrive = false;

  constructor(
    private readonly driver: Driver,
    private readonly drive: Drive,
    private readonly search: JobSearch,
  ) {}

  /** One tick: everything that depends on where the driver is. */
  async getposition() {
    const { driver } = this;
    const { gv, held, messages, shell } = driver;
    const isTest = gv.user?.admin && !shell.native;
    const found = await held.latest('locating', isTest ? this.testposition() : shell.geolocation.current().catch(() => undefined));
    held.release('locating');
    if (!found) {
      if (this.drive.item && !driver.position && !this.positionFailed)
        messages.toast("Sorry, Can't find driver's position. Please reenter this page.");
      this.positionFailed = true;
      return;
    }

    driver.curlat = found.latitude;
    driver.curlng = found.longitude;
    this.positionFailed = false;
    if (this.count % TICKS_TO_A_STORED_POSITION === 0) void this.updatePosition(found);
    this.search.keepSearching();
    void this.drive.updateStatus(this.count % TICKS_TO_NEW_DIRECTIONS === 0);
    this.count++;
  }

  /** An administrator in a browser drives from the place in the location setting. */
  private async testposition(): Promise<Coordinates | undefined> {
    const chosen = () => {
      const { lat, lng } = this.driver.gv.locsetting;
      return lat == null || lng == null ? undefined : { latitude: lat, longitude: lng };
    };
    if (!chosen()) await this.showlocation();
    return chosen();
  }

  showlocation() {
    return this.dialogs.open(this.driver.held, locationModal, { forDriver: true });
  }

  /** With the first position the driver goes on duty, if the address asks for that and he has come by the app: any web page can open the address. */
  private async updatePosition({ latitude, longitude }: Coordinates) {
    const uid = this.driver.gv.user?.uid;
    if (!uid || (this.ondrive && this.db.offline)) return;
    const position = positionAt({ latitude: roughly(latitude), longitude: roughly(longitude) });
    try {
      if (!this.ondrive && this.isAskedFor && this.driver.gv.prevScreenUrl) await this.startDrive(uid, position);
      else await this.db.update(driverPath(uid), { position, lastupdate: serverTime() });
    } catch (error) {
      console.warn("The driver's position was not stored.", error);
    }
  }

  private async startDrive(uid: string, position: GeoPosition) {
    await this.db.merge(driverPath(uid), { ondrive: true, position, lastupdate: serverTime() });
    this.ondrive = true;
  }

  private get isAskedFor() {
    return this.route.snapshot.paramMap.has('ondrive');
  }

  /** Also ends a duty that an earlier visit began, when this one never got a position. */
  async endDrive() {
    const { gv, messages } = this.driver;
    const uid = gv.user?.uid;
    try {
      if (uid && this.isAskedFor) await this.db.merge(driverPath(uid), { ondrive: false });
    } catch (error) {
      return tellFailure(messages, 'You are still on duty.', error);
    }
    this.ondrive = false;
    if (this.search.searchCentre) messages.toast('Stopped delivery searching..');
    await this.nav.navigateBack('/home');
  }
}
