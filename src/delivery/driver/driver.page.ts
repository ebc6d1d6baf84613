import { Component, inject, type OnDestroy } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService } from '#app';
import { earningOf, isPlatformStaff } from '#records';
import { UiModule } from '#ui/controls';
import { Drive } from './drive/drive';
import { DriveComponent } from './drive/drive.component';
import { DriveTaps } from './drive/taps';
import { Driver } from './driver';
import { Duty } from './duty';
import { DriverMapComponent } from './map/driver-map.component';
import { JobSearch } from './search/search';
import { SearchComponent } from './search/search.component';

const TICK_MS = 5000;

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
  private readonly authdata = inject(AuthDataService);
  private readonly nav = inject(NavController);

  readonly driver: Driver = new Driver(() => this.duty.endDrive());
  readonly drive = new Drive(this.driver);
  readonly taps = new DriveTaps(this.driver, this.drive);
  readonly search = new JobSearch(this.driver, this.drive);
  readonly duty = new Duty(this.driver, this.drive, this.search);
  protected readonly earningOf = earningOf;

  async ionViewWillEnter() {
    const { gv, held, messages, shell } = this.driver;
    gv.watchingToast?.dismiss();
    const user = await held.latest('user', this.authdata.knownUser());
    if (!user?.driver && !isPlatformStaff(user)) return void this.nav.navigateBack('/home');

    messages.toast('Start delivery searching!', { position: 'top' });
    held.open('awake', () => {
      void shell.screen.keepAwake(true);
      return () => void shell.screen.keepAwake(false);
    });
    this.driver.chkdriverhasdelivery(() => {
      this.drive.followAccepted(this.search.deliveryitem);
      this.search.keepSearching();
    });
    this.driver.getdriverdata();
    void this.driver.compareClocks();
    held.every('ticks', TICK_MS, () => held.has('locating') || void this.duty.getposition());
    await this.duty.getposition();
  }

  ionViewWillLeave() {
    if (this.drive.item) void this.dangerToast();
    this.ngOnDestroy();
  }

  ngOnDestroy() {
    this.driver.held.releaseAll();
    this.drive.takeInHand(undefined);
    this.driver.acceptedList = undefined;
    this.search.stop();
    this.duty.count = 0;
  }

  private async dangerToast() {
    const { gv, messages } = this.driver;
    const warning = messages.toast('Your service is now on', { color: 'danger', duration: 0, button: 'Back to driving' });
    gv.watchingToast = warning;
    if (await warning.closed) await this.nav.navigateForward('/driver;ondrive=false');
  }
}
