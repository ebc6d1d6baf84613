import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { IonItemOption } from '@ionic/angular/ion-item-option';
import { IonItemOptions } from '@ionic/angular/ion-item-options';
import { IonItemSliding } from '@ionic/angular/ion-item-sliding';
import { IonRange } from '@ionic/angular/ion-range';
import { locate, location, time } from 'ionicons/icons';
import { GlobalVarService, type LocationSetting, OrderDestination } from '#app';
import { CartLines } from '#ordering/cart';
import { Held, Shell } from '#platform';
import { Maps, type Place, positionAt } from '#platform/maps';
import type { Coordinates, OrderType } from '#records';
import { Dialogs, type Inputs, Messages, orderTypeIcons, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { giveUpCart } from '../cart-alert';
import { WIDEST } from '../list/listed-shop';

useIcons({ locate, location, time });

const TYPING_PAUSE_MS = 1500;

const savedRow = (index: number) => `saved_${index}`;

const placeAt = (latitude?: number | null, longitude?: number | null, address?: string | null): Place | undefined =>
  latitude == null || longitude == null ? undefined : { latitude, longitude, address: address ?? '' };

/** Where to look for shops, how far, and for which kind of order. */
@Component({
  selector: 'app-location',
  imports: [UiModule, IonItemOption, IonItemOptions, IonItemSliding, IonRange],
  templateUrl: './location.page.html',
  styleUrl: './location.page.scss',
})
export class LocationPage implements OnInit {
  declare readonly opensWith: Inputs<LocationPage, never, 'listtype' | 'forDriver'>;
  declare readonly closesWith: { reload: true; listtype?: OrderType };

  readonly gv = inject(GlobalVarService);
  private readonly destination = inject(OrderDestination);
  readonly messages = inject(Messages);
  readonly cartLines = inject(CartLines);
  private readonly shell = inject(Shell);
  private readonly maps = inject(Maps);
  private readonly dialogs = inject(Dialogs);
  readonly held = new Held(inject(DestroyRef));

  listtype?: OrderType;
  /** A driver chooses the place only. */
  forDriver = false;

  /** The chosen row: "search", "currentloc", or "saved_" and an index. */
  type: string | null = null;
  range = WIDEST.range;
  searchaddress = '';
  /** What the typed address was found as. It goes with the text, so that no text is confirmed with another's coordinates. */
  private found?: Place;
  notFound = false;
  private saved?: LocationSetting;
  currentlat?: number;
  currentlng?: number;
  currentaddress = '';
  geofailed = false;

  protected readonly savedRow = savedRow;
  protected readonly icons = orderTypeIcons;
  protected readonly orderTypes = [
    { type: 'delivery', name: 'Delivery' },
    { type: 'pickup', name: 'Takeaway' },
    { type: 'dinein', name: 'Dine in' },
  ] as const;
  protected readonly ticks = [
    { range: 3, label: '3km' },
    { range: 6, label: '6km' },
    { range: 9, label: '9km' },
    { range: WIDEST.range, label: '9km+' },
  ];

  get offeraddress() {
    return this.found?.address ?? '';
  }

  /** The chosen row's place, once its coordinates are known. */
  get place(): Place | undefined {
    const { type, found, saved } = this;
    if (type === 'currentloc') return placeAt(this.currentlat, this.currentlng, this.currentaddress);
    if (type === 'search') return found && { ...found, address: this.searchaddress.trim() };
    return type ? placeAt(saved?.lat, saved?.lng, saved?.address) : undefined;
  }

  /** "Done" right after the last key waits for the lookup. */
  get looksUp() {
    return this.type === 'search' && !this.found && !this.notFound && !!this.searchaddress.trim();
  }

  async ngOnInit() {
    const setting = this.gv.locsetting;
    if (setting.type === 'currentloc') this.type = setting.type;
    else this.choose(setting);
    this.range = setting.range || WIDEST.range;
    void this.getcurrentloc();
    const stored = await this.held.latest('type', this.destination.storedType());
    if (stored) this.destination.change({ pickup: stored });
    this.listtype = stored ?? this.listtype ?? this.gv.pickup ?? 'pickup';
  }

  async getcurrentloc() {
    const point = await this.held.latest('position', this.shell.geolocation.current()).catch(() => undefined);
    this.currentlat = point?.latitude;
    this.currentlng = point?.longitude;
    this.geofailed = !point;
    if (point) await this.getAddress(point);
  }

  async getAddress(point: Coordinates) {
    this.currentaddress = (await this.held.latest('address', this.maps.addressAt(point)).catch(() => undefined)) ?? '';
  }

  typeAddress(text: string) {
    this.type = 'search';
    this.searchaddress = text;
    this.found = undefined;
    this.notFound = false;
    this.held.release('lookup');
    this.held.after('typing', TYPING_PAUSE_MS, () => void this.getLoc());
  }

  async getLoc() {
    const text = this.searchaddress.trim();
    this.held.release('typing');
    if (!text) return;
    const places = await this.held.latest('lookup', this.maps.find(text)).catch(error => console.warn('The lookup failed.', error));
    this.found = places?.[0];
    this.notFound = !this.found;
  }

  takeOffer() {
    this.type = 'search';
    if (this.found) this.searchaddress = this.found.address;
  }

  chooseRow(row: string) {
    const entry = this.gv.loclist.find((_, index) => savedRow(index) === row);
    if (entry) this.setfromsavedloc(entry);
    else this.type = row;
  }

  setfromsavedloc(entry: LocationSetting) {
    this.choose(entry);
    this.range = entry.range || this.range;
  }

  removesavedloc(index: number) {
    const wasChosen = this.type === savedRow(index);
    this.gv.loclist.splice(index, 1);
    this.gv.setloclist();
    if (wasChosen) {
      this.type = null;
      this.range = 6;
    } else if (this.saved && this.type?.startsWith('saved')) this.choose(this.saved);
  }

  async changeOrdertype(type: OrderType) {
    if (!(await giveUpCart(this))) return;
    this.listtype = type;
    this.destination.setOrderType(type);
  }

  async setloc() {
    if (this.looksUp) await this.getLoc();
    const { gv, type, place, range } = this;
    if (!type || !place) return;
    const { address, latitude: lat, longitude: lng } = place;
    const setting = { type: type === 'search' ? 'saved' : type, address, position: positionAt(place), lat, lng, range };
    if (type === 'search' && !gv.loclist.some(entry => entry.address === address)) gv.addtoloclist(setting);
    gv.setlocsetting(setting);
    this.close();
  }

  close() {
    // For a list that waits beneath the picker's own route.
    this.gv.reloadlist = true;
    void this.dialogs.leave(this, '/home/list', { reload: true, listtype: this.listtype });
  }

  /** Rows move when one is added or removed, so a place is found by its address. One that has left the list marks no row. */
  private choose(place: LocationSetting) {
    const index = this.gv.loclist.findIndex(({ address }) => address === place.address);
    this.saved = place;
    this.type = index < 0 ? 'saved' : savedRow(index);
  }
}
