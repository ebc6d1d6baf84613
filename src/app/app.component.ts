import { Location } from '@angular/common';
import { Component, DestroyRef, inject, Injector, type OnInit, type QueryList, ViewChildren } from '@angular/core';
import { NavigationEnd, NavigationError, Router } from '@angular/router';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { NavController } from '@ionic/angular/nav-controller';
import { Platform } from '@ionic/angular/platform';
import { Cloud, Database, DeviceStorage, environment, Held, type NetworkStatus, Shell } from '#platform';
import type { ShopRole } from '#records';
import { customRefresh, Dialogs, isFetchFailure, Messages, Presenter, type Showing } from '#ui';
import { AppAddress } from './app-address';
import { deviceKeys } from './device-keys';
import { DeviceLock } from './device-lock';
import { GlobalVarService } from './global-var.service';
import { linkedPath } from './root/app-link';
import { backStep } from './root/back-button';
import { FontSize } from './root/font-size';
import { renewWokenCart, restoreCart } from './root/restore-cart';
import { storageSize } from './root/storage-size';
import { nextColumns } from './root/view-steps';
import { AuthDataService, UNATTENDED } from './session/auth-data.service';
import { signinModal, type SigninType } from './signin/opening';

/** Pickup board, promotion slider and reward screen, which a remote control's back button can leave too, with the code. */
const ASKS_AT_BACK = /^\/([op]view|loyalty-screen)$/;

/** The root: the drawer beside the page outlet, and the start-up work that is not the session's. */
@Component({ selector: 'app-root', standalone: false, templateUrl: './app.component.html' })
export class AppComponent implements OnInit {
  @ViewChildren(IonRouterOutlet) routerOutlets?: QueryList<IonRouterOutlet>;

  readonly gv = inject(GlobalVarService);
  readonly lock = inject(DeviceLock);
  private readonly appAddress = inject(AppAddress);
  private readonly font = inject(FontSize);
  private readonly authdata = inject(AuthDataService);
  private readonly shell = inject(Shell);
  private readonly storage = inject(DeviceStorage);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);
  private readonly presenter = inject(Presenter);
  private readonly platform = inject(Platform);
  private readonly router = inject(Router);
  private readonly location = inject(Location);
  private readonly nav = inject(NavController);
  private readonly injector = inject(Injector);
  private readonly held = new Held(inject(DestroyRef));

  lastTimeBackPress = 0;
  /** Milliseconds within which a second back press on the home screen exits. */
  readonly timePeriodToExit = 2200;
  disconnectToast?: Showing;
  /** Bytes, estimated. */
  totalStorage = 0;
  storageDate?: Date;
  /** The key of the drawer's entry that was tapped last. */
  selectedMenu?: string;
  private shareAddress = Promise.resolve(environment.shareAddress);

  constructor() {
    const { gv, messages, router } = this;
    this.initializeApp();
    this.held.open('navigation', () =>
      router.events.subscribe(event => {
        if (event instanceof NavigationError && isFetchFailure(event.error)) void messages.offerReload(event.url);
        if (!(event instanceof NavigationEnd)) return;
        gv.prevScreenUrl = gv.currentScreenUrl;
        gv.currentScreenUrl = router.url;
      }),
    );
  }

  get fontSize() {
    return this.font.px;
  }

  get disconnectToastActive() {
    return !!this.disconnectToast;
  }

  initializeApp() {
    const { shell, gv, held } = this;
    void shell.screen.resizeRootForKeyboard();
    gv.nativeShell = shell.native;
    if (shell.platform === 'android') this.backButtonEvent();
    void this.authdata.inituser();
    restoreCart(this.injector).catch(error => {
      console.warn('The cart waits for the next start.', error);
      void this.messages.offerReload();
    });
    void this.readNetwork();
    held.open('network', () => shell.network.changes$.subscribe(status => this.checkNetwork(status)));
    held.open('resize', () => this.platform.resize.subscribe(() => gv.user && (gv.user.columns = 0)));
  }

  ngOnInit() {
    this.held.open('pauses', () =>
      this.shell.app.paused$.subscribe(paused => {
        this.gv.setAppPaused(paused);
        if (!paused) void this.authdata.chkversion();
      }),
    );
    this.held.open('links', () => this.shell.app.links$.subscribe(link => void this.followLink(link)));
    this.held.open('woken', () => renewWokenCart(this.gv));
    void this.getfontsize();
    void this.checkStorageDate();
  }

  checkNetwork(status: NetworkStatus) {
    this.gv.networkState = status;
    this.disconnectToast?.dismiss();
    this.disconnectToast = undefined;
    // Before the first navigation has ended there is no current screen, only the address the app was opened with.
    if (status.connected || UNATTENDED.test(this.gv.currentScreenUrl ?? this.location.path())) return;

    // Shown past `Messages`, where the next toast would take its place.
    const notice = (this.disconnectToast = this.presenter.show({
      kind: 'toast',
      message: 'Network disconnected. Please check your network.',
      position: 'bottom',
      duration: 600_000,
      color: 'danger',
      cssClass: 'networkNotice',
      buttons: [{ text: '', icon: customRefresh, htmlAttributes: { 'aria-label': 'Refresh' } }],
    }));
    void notice.closed.then(({ button }) => {
      if (this.disconnectToast === notice) this.disconnectToast = undefined;
      if (button !== undefined) this.held.after('network again', 10_000, () => void this.readNetwork());
    });
  }

  backButtonEvent() {
    this.held.open('back', () => this.shell.app.backPresses$.subscribe(() => void this.goBack()));
  }

  getfontsize() {
    return this.font.restore();
  }

  fontsize() {
    this.font.step();
  }

  viewColumns() {
    const { user, splitview } = this.gv;
    if (!user) return;
    user.columns = nextColumns(user.columns, this.platform.width(), !!splitview);
    this.storage.save(deviceKeys.docketColumns, user.columns);
  }

  /** A storage without a stamp is new or was wiped; the device registry then brings its settings back. */
  async checkStorageDate() {
    const stamp = await this.storage.get(deviceKeys.storageData);
    this.storageDate = stamp ?? new Date();
    if (!stamp) {
      this.storage.save(deviceKeys.storageData, this.storageDate);
      this.storage.save(deviceKeys.emptyStorage, true);
    }
    if (this.shell.native && (!stamp || this.lock.screen()))
      this.checkDevice().catch(error => console.warn('The device registry was not asked.', error));
    this.totalStorage = storageSize(await this.storage.entries().catch(() => []));
  }

  async clearStorage() {
    if (!(await this.messages.confirm({ header: 'Clear Storage', message: 'Storage will be empty', ok: 'Confirm' }))) return;
    await this.storage.clear();
    await this.nav.navigateRoot('/home');
  }

  /** Only in memory, until the user document next changes. */
  roleChange(role: ShopRole) {
    if (this.gv.user) this.gv.user.shopowner = role;
  }

  /** Only in memory, until the user document next changes. */
  roleOff(right: 'admin' | 'dev') {
    if (this.gv.user) this.gv.user[right === 'admin' ? 'admin' : 'developer'] = false;
  }

  /** Asked for before the tap that copies it. */
  drawerOpens() {
    const { pathname } = new URL(environment.shareAddress);
    this.shareAddress = this.appAddress.origin().then(origin => origin + pathname);
  }

  async shareApp() {
    const url = await this.shareAddress;
    await this.shell.outside.share({ title: 'Share SERVORA', text: 'Easy way to order food!', url, dialogTitle: 'Share with friends' });
  }

  async copyLink() {
    const url = await this.shareAddress;
    try {
      await this.shell.outside.copy(url);
      this.presentToast('Share URL copied on clipboard.');
    } catch {
      this.presentToast(`The link could not be copied: ${url}`, 6000);
    }
  }

  async signin(signintype: SigninType = '') {
    await this.dialogs.open(this.held, signinModal, { signintype });
    await this.restartAsStaffDevice();
  }

  presentToast(message: string, duration = 2500, color = 'light') {
    this.messages.toast(message, { duration, color, position: 'bottom' });
  }

  /** A till may stay open for weeks after its first sign-in. On the home screen, loading the page again loses nothing. */
  private async restartAsStaffDevice() {
    await this.authdata.knownUser();
    if (!this.injector.get(Cloud).needsRestart) return;
    await this.injector.get(Database).delivered();
    if (this.gv.currentScreenUrl === '/home') globalThis.location.reload();
  }

  /** The business panel would ask the registry too, but a wiped device has forgotten that it shows that panel, and a locked one never does. */
  private async checkDevice() {
    if (!(await this.held.latest('restore', this.authdata.knownShop()))) return;
    const { DeviceService } = await this.held.latest('restore', import('./devices/device.service'));
    await this.injector.get(DeviceService).checkDeviceInfo();
  }

  private async readNetwork() {
    this.checkNetwork(await this.shell.network.status());
  }

  private async goBack() {
    const path = this.location.path().split('?')[0];
    if (ASKS_AT_BACK.test(path)) {
      const { GuestScreen } = await import('./guest-screen');
      return this.injector.get(GuestScreen).leaveWithCode(this.held);
    }
    if (this.lock.screen()) return;
    const step = backStep(path, this.gv);
    if (step === 'stay') return;
    if (step === 'exit') return this.exitAtSecondPress();
    if (step !== 'previous page') return void this.nav.navigateBack(step.address);
    const wentBack = await this.routerOutlets?.first.pop().catch(() => false);
    if (!wentBack) await this.nav.navigateBack('/home');
  }

  private async exitAtSecondPress() {
    if (Date.now() - this.lastTimeBackPress < this.timePeriodToExit) return this.shell.app.exit();
    this.lastTimeBackPress = Date.now();
    this.presentToast('App will close once again you press back.');
  }

  /** The path goes as one command, so the "?" part of a printed table link stays inside the shop page's last segment. */
  private async followLink(link: string) {
    const path = linkedPath(link, [new URL(environment.appWebOrigin).host, environment.shortLinkDomain]);
    if (!path) return;
    const { prevScreenUrl, currentScreenUrl } = this.gv;
    // As if the app had been opened there, or a link to a screen for guests would lock the device.
    this.gv.prevScreenUrl = this.gv.currentScreenUrl = undefined;
    const hasLed = await this.router.navigate([path]).catch(error => console.warn(`The link "${link}" leads nowhere.`, error));
    // It may have named the page that is shown already.
    if (!hasLed) Object.assign(this.gv, { prevScreenUrl, currentScreenUrl });
  }
}
