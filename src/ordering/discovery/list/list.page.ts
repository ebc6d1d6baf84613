/*
 * Shows the shops around a place or for a keyword, and lets the customer change the place and the
 * order type. The page keeps view state and dialogs, while `place`, `drivers`, `search` and
 * `wishes` do the reading and writing. `initlist` is the way in: it takes the stored setting, asks
 * the device for its position or opens the picker, then hands the point to `place` and has
 * `search` load around it. The parts share one `Held`, where running work is filed under a key, so
 * a key such as "address" means the same work in the page and in its parts.
 */
import { Component, DestroyRef, inject, type OnInit, ViewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { NavController } from '@ionic/angular/nav-controller';
import { arrowUp, cloudOffline, location } from 'ionicons/icons';
import { GlobalVarService, OrderDestination } from '#app';
import { CartLines, cartModal } from '#ordering/cart';
import { Held, Shell } from '#platform';
import { type OrderType, orderTypeNames, shopAddress } from '#records';
import { askOnce, Dialogs, Messages, orderTypeIcons, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { locationModal } from '..';
import { giveUpCart } from '../cart-alert';
import { Drivers } from './drivers';
import { SearchPlace } from './place';
import { ShopSearch } from './search';
import { ShopCardsComponent } from './shop-cards.component';
import { Wishes } from './wishes';

useIcons({ arrowUp, cloudOffline, location });

/**
 * Milliseconds before the bar is removed when it fades out, and before it takes the focus when it
 * fades in.
 */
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
  private readonly cartLines = inject(CartLines);
  private readonly destination = inject(OrderDestination);
  private readonly shell = inject(Shell);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);
  private readonly navCtrl = inject(NavController);
  private readonly held = new Held(inject(DestroyRef));

  /**
   * The order of these fields matters: `search` and `wishes` are handed `place`, and `search` also
   * `drivers`, so those two must exist first.
   */
  readonly place = new SearchPlace(this.held);
  readonly drivers = new Drivers(this.held);
  readonly search = new ShopSearch(this.place, this.drivers, this.held, () => this.searchOnOff());
  readonly wishes = new Wishes(this.place, this.held);

  /**
   * Undefined until the page has been entered once; the order type is settled in
   * `ionViewDidEnter`.
   */
  listtype?: OrderType;
  /** The search bar is there; `searchTrigger` fades it in. */
  searchmode = false;
  searchTrigger = false;

  protected readonly names = orderTypeNames;
  protected readonly icons = orderTypeIcons;
  /** Whoever has closed it wants to look around without a place. */
  private hasSeenPicker = false;
  @ViewChild(IonContent) private content?: IonContent;
  @ViewChild(IonSearchbar) private searchbar?: IonSearchbar;

  get nowLocationModal() {
    return this.dialogs.isOpen(this.held, locationModal);
  }

  /** Not while it is still being looked up. */
  get lacksAddress() {
    return !this.search.loading && !this.place.address && !this.held.has('address');
  }

  get lacksDriver() {
    return this.listtype === 'delivery' && !this.drivers.deliveryAvailableArea;
  }

  ngOnInit() {
    this.gv.backrouter = '/home/list';
    void this.initlist();
  }

  ionViewWillEnter() {
    // Ionic keeps a page alive beneath the ones opened on top of it, so coming back does not run
    // `ngOnInit`. The flag asks for a fresh load in that case.
    if (this.gv.reloadlist) void this.initlist();
  }

  async ionViewDidEnter() {
    const { gv } = this;
    // The stored type goes before the one in `gv`.
    this.takeType((await this.held.latest('type', this.destination.storedType())) ?? gv.pickup);
    if (!gv.locationon) return;
    // Cleared before the picker opens, so that entering the page again does not open it a second
    // time.
    gv.locationon = false;
    await this.showlocation();
  }

  ionViewWillLeave() {
    // An alert about the position, or a dialog of this page, would otherwise stay on top of the
    // next page.
    this.held.release('noPosition');
    for (const dialog of [locationModal, cartModal]) this.dialogs.dismiss(this.held, dialog);
  }

  async initlist() {
    this.gv.reloadlist = false;
    const { type, address, lat, lng } = this.gv.locsetting;
    // Lookups begun for the previous setting are let go, or a late answer could overwrite the
    // place chosen since.
    this.held.release('position', 'address');
    if (type === 'currentloc') return this.getCurrentPosition();
    // Compared with null and not by truth, because 0 is a valid coordinate.
    if (lat == null || lng == null) return this.showlocation();

    this.place.searchtype = type;
    this.place.takePoint({ latitude: lat, longitude: lng }, address ?? undefined);
    await this.search.getlist();
  }

  async getCurrentPosition() {
    this.search.loading = true;
    const point = await this.held.latest('position', this.shell.geolocation.current()).catch(() => undefined);
    if (!point) return this.tellNoPosition();
    const { lat, lng, address } = this.gv.locsetting;
    // An address that was found somewhere else would send a delivery there.
    this.place.takePoint(point, lat === point.latitude && lng === point.longitude ? (address ?? undefined) : undefined);
    // The shops need the point alone, so they do not wait for the address. `getAddress` catches
    // its own failure and cannot fail the pair.
    await Promise.all([this.place.getAddress(point), this.search.getlist()]);
  }

  /**
   * Without an argument it switches to the opposite of what `searchTrigger` says.
   */
  searchOnOff(turn: 'on' | 'off' = this.searchTrigger ? 'off' : 'on') {
    if (turn === 'off') {
      this.searchTrigger = false;
      // Without this, a bar switched off within 350 ms of being switched on would still be given
      // the focus.
      this.held.release('searchFocus');
      return this.held.after('searchFade', FADE_MS, () => (this.searchmode = false));
    }
    void this.content?.scrollToTop(300);
    this.searchmode = true;
    // The bar is put in the page first and faded in 50 ms later, so that there is an element to
    // fade. Both directions use the key "searchFade", so a new switch replaces the pending one.
    this.held.after('searchFade', 50, () => (this.searchTrigger = true));
    this.held.after('searchFocus', FADE_MS, () => void this.searchbar?.setFocus());
  }

  async showlocation() {
    // Set before the picker opens, so a load that fails for want of a position will not ask again,
    // even if the picker is closed without a choice.
    this.hasSeenPicker = true;
    const { data, aborted } = await this.dialogs.open(this.held, locationModal, { listtype: this.listtype });
    if (aborted) return;
    // A picker that was swiped away may have changed the order type too.
    this.takeType(data?.listtype ?? this.gv.pickup);
    if (data?.reload) await this.initlist();
  }

  /** The developers' quick switch, which is not stored. */
  async changeDelivery(type: OrderType) {
    const { held, messages, cartLines } = this;
    if (await giveUpCart({ held, messages, cartLines })) this.takeType(type);
  }

  private takeType(type: OrderType | null | undefined) {
    // Page and destination are set together so that the list and the order agree. A missing type
    // counts as pickup.
    this.listtype = type ?? 'pickup';
    this.destination.change({ pickup: this.listtype });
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

  private async tellNoPosition() {
    // The list is loaded even so: around the last known point, or as an empty list if there is
    // none. This also ends the loading state set by `getCurrentPosition`.
    await this.search.getlist();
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
