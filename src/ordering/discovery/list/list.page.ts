import { Component, DestroyRef, inject, type OnInit, ViewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { NavController } from '@ionic/angular/nav-controller';
import { arrowUp, cloudOffline, location } from 'ionicons/icons';
import { AuthDataService, GlobalVarService } from '#app';
import { CartLines, cartModal, ORDER_TYPE } from '#ordering/cart';
import { Database, DeviceStorage, type Doc, Held, Shell } from '#platform';
import { listNearby, Maps, positionAt } from '#platform/maps';
import { type Coordinates, type OrderType, orderTypeNames, type Shop, shopAddress, shopsPath } from '#records';
import { forCustomers, searchesOfCustomers } from '#records/shop-search';
import { askOnce, Dialogs, Messages, orderTypeIcons, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { locationModal } from '..';
import { giveUpCart } from '../cart-alert';
import { driverOff, followDrivers } from './drivers';
import { type ListedShop, listedShops, radiusKm } from './listed-shop';
import { ShopCardsComponent } from './shop-cards.component';
import { checkShopExist, sendstore } from './wishes';

useIcons({ arrowUp, cloudOffline, location });

const TYPING_PAUSE_MS = 1000;
const FADE_MS = 350;

/** The shops around a place, or those that a keyword finds. */
@Component({
  selector: 'app-list',
  imports: [UiModule, IonSearchbar, ShopCardsComponent],
  templateUrl: './list.page.html',
  styleUrl: './list.page.scss',
})
export class ListPage implements OnInit {
  readonly gv = inject(GlobalVarService);
  readonly authdata = inject(AuthDataService);
  readonly db = inject(Database);
  readonly cartLines = inject(CartLines);
  private readonly storage = inject(DeviceStorage);
  private readonly shell = inject(Shell);
  private readonly maps = inject(Maps);
  private readonly dialogs = inject(Dialogs);
  private readonly navCtrl = inject(NavController);
  readonly held = new Held(inject(DestroyRef));

  list: ListedShop[] = [];
  /** Shops that may be the restaurant which the customer is about to ask for. */
  maybelist: ListedShop[] = [];
  listtype?: OrderType;
  loading = true;
  loadFailed = false;

  curlat?: number;
  curlng?: number;
  address?: string;
  searchtype?: string;

  searchStr = '';
  /** The search bar is there; `searchTrigger` fades it in. */
  searchmode = false;
  searchTrigger = false;
  storeinfo = '';
  sending = false;

  activeDrivers: { name: string; uid: string }[] = [];
  /** A driver is on duty near the search point; unset until that is known. */
  deliveryAvailableArea?: boolean;

  readonly messages = inject(Messages).withDefaults({ toast: { duration: 2500 } });
  protected readonly names = orderTypeNames;
  protected readonly icons = orderTypeIcons;
  /** Whoever has closed it wants to look around without a place. */
  private hasSeenPicker = false;
  @ViewChild(IonContent) private content?: IonContent;
  @ViewChild(IonSearchbar) private searchbar?: IonSearchbar;

  get point(): Coordinates | undefined {
    return this.curlat == null || this.curlng == null ? undefined : { latitude: this.curlat, longitude: this.curlng };
  }

  get nowLocationModal() {
    return this.dialogs.isOpen(this.held, locationModal);
  }

  /** Not while it is still being looked up. */
  get lacksAddress() {
    return !this.loading && !this.address && !this.held.has('address');
  }

  get lacksDriver() {
    return this.listtype === 'delivery' && !this.deliveryAvailableArea;
  }

  ngOnInit() {
    this.gv.backrouter = '/home/list';
    void this.initlist();
  }

  ionViewWillEnter() {
    if (this.gv.reloadlist) void this.initlist();
  }

  async ionViewDidEnter() {
    const { gv } = this;
    this.listtype = gv.pickup = (await this.held.latest('type', this.storage.get(ORDER_TYPE))) ?? gv.pickup ?? 'pickup';
    if (!gv.locationon) return;
    gv.locationon = false;
    await this.showlocation();
  }

  ionViewWillLeave() {
    this.held.release('noPosition');
    for (const dialog of [locationModal, cartModal]) this.dialogs.dismiss(this.held, dialog);
  }

  async initlist() {
    this.gv.reloadlist = false;
    const { type, address, lat, lng } = this.gv.locsetting;
    this.held.release('position', 'address');
    if (type === 'currentloc') return this.getCurrentPosition();
    if (lat == null || lng == null) return this.showlocation();

    this.searchtype = type;
    this.takePoint({ latitude: lat, longitude: lng }, address ?? undefined);
    await this.getlist();
  }

  async getCurrentPosition() {
    this.loading = true;
    const point = await this.held.latest('position', this.shell.geolocation.current()).catch(() => undefined);
    if (!point) return this.tellNoPosition();
    const { lat, lng, address } = this.gv.locsetting;
    // An address that was found somewhere else would send a delivery there.
    this.takePoint(point, lat === point.latitude && lng === point.longitude ? (address ?? undefined) : undefined);
    await Promise.all([this.getAddress(point), this.getlist()]);
  }

  async getAddress(point: Coordinates) {
    const address = await this.held.latest('address', this.maps.addressAt(point)).catch(error => console.warn('No address.', error));
    this.held.release('address');
    if (address) this.takePoint(point, address);
  }

  async getlist() {
    const centre = this.point;
    if (!centre) {
      await this.load([]);
      return;
    }
    followDrivers(this, centre);
    const circle = { field: 'position', centre, radiusKm: radiusKm(this.gv.locsetting.range) } as const;
    const loaded = await this.load(forCustomers({ collection: shopsPath }).map(query => listNearby(this.db, query, circle)));
    if (loaded && !this.list.length) this.searchOnOff();
  }

  typeKeyword(text: string) {
    this.searchStr = text;
    this.loading = true;
    this.held.release('shops');
    this.held.after('keywordPause', TYPING_PAUSE_MS, () => void this.searchlist());
  }

  async searchlist() {
    const searches = searchesOfCustomers(this.searchStr);
    await (searches.length ? this.load(searches.map(each => this.db.list(each))) : this.getlist());
  }

  searchOnOff(turn: 'on' | 'off' = this.searchTrigger ? 'off' : 'on') {
    if (turn === 'off') {
      this.searchTrigger = false;
      this.held.release('searchFocus');
      return this.held.after('searchFade', FADE_MS, () => (this.searchmode = false));
    }
    void this.content?.scrollToTop(300);
    this.searchmode = true;
    this.held.after('searchFade', 50, () => (this.searchTrigger = true));
    this.held.after('searchFocus', FADE_MS, () => void this.searchbar?.setFocus());
  }

  typeStoreName(text: string) {
    this.storeinfo = text;
    this.held.after('namePause', TYPING_PAUSE_MS, () => void this.checkShopExist());
  }

  checkShopExist() {
    return checkShopExist(this);
  }

  sendstore() {
    return sendstore(this);
  }

  driverOff(uid: string) {
    return driverOff(this, uid);
  }

  async showlocation() {
    this.hasSeenPicker = true;
    const { data, aborted } = await this.dialogs.open(this.held, locationModal, { listtype: this.listtype });
    if (aborted) return;
    // A picker that was swiped away may have changed the order type too.
    this.listtype = this.gv.pickup = data?.listtype ?? this.gv.pickup ?? 'pickup';
    if (data?.reload) await this.initlist();
  }

  /** The developers' quick switch, which is not stored. */
  async changeDelivery(type: OrderType) {
    if (await giveUpCart(this)) this.listtype = this.gv.pickup = type;
  }

  showcart() {
    return this.dialogs.open(this.held, cartModal, {});
  }

  openshop(key: string, name?: string) {
    return this.navCtrl.navigateForward(shopAddress(key, name));
  }

  goHome() {
    return this.navCtrl.navigateBack('/home');
  }

  presentToast(message: string) {
    this.messages.toast(message);
  }

  /** The cart takes the place of a delivery from the setting. */
  private takePoint(point: Coordinates, address: string | undefined) {
    this.curlat = point.latitude;
    this.curlng = point.longitude;
    this.address = address;
    this.gv.locsetting = { ...this.gv.locsetting, address, lat: point.latitude, lng: point.longitude, position: positionAt(point) };
  }

  /** Only the newest load counts. */
  private async load(readings: Promise<Doc<Shop>[]>[]) {
    this.loading = true;
    this.loadFailed = false;
    const found = await this.held.latest('shops', Promise.all(readings)).catch(error => console.warn('The shops were not read.', error));
    const shops = new Map(found?.flat().map(shop => [shop.id, shop]));
    this.list = listedShops([...shops.values()], this.point, new Date());
    this.loading = false;
    this.loadFailed = !found;
    return !!found;
  }

  private async tellNoPosition() {
    await this.getlist();
    if (this.nowLocationModal || this.gv.locationon || this.hasSeenPicker) return;
    const told = await askOnce(this.held, 'noPosition', () =>
      this.messages.alert({
        subHeader: 'Current location unavailable',
        message: 'Cannot get your location on this device.\nPlease select an address on next page.',
        buttons: ['Ok'],
        backdropDismiss: false,
      }),
    );
    if (told) await this.showlocation();
  }
}
