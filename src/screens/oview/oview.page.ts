import { Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { AuthDataService, FontSize, GlobalVarService } from '#app';
import { GuestScreen } from '#app/guest-screen';
import { Database, type Doc, Held, keepWatchingAll, Shell } from '#platform';
import {
  type BusinessDay,
  dayMoment,
  getTextColorLight,
  HOUR_MS,
  isForLaterDay,
  type Order,
  ordersPath,
  ordersWantedOn,
  type Query,
  type Shop,
} from '#records';
import { askOnce, Messages, PictureDirective } from '#ui';
import { RunningDay } from '#ui/clock';
import { CornerMenuComponent } from '../frame/corner-menu.component';
import { type BoardEntry, merge, panesOf } from './entries';
import { ShrinkToFitDirective } from './shrink-to-fit.directive';

const LOOK_BACK_MS = 6 * HOUR_MS;
const PATIENCE_MS = 16_000;

/** The pickup board: which orders are being prepared and which can be collected, to be read from across the room. */
@Component({
  selector: 'app-oview',
  imports: [IonSpinner, CornerMenuComponent, PictureDirective, ShrinkToFitDirective],
  templateUrl: './oview.page.html',
  styleUrl: './oview.page.scss',
  host: { class: 'sv-dark' },
})
export class OviewPage implements OnInit, OnDestroy {
  readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly db = inject(Database);
  private readonly screen = inject(GuestScreen);
  private readonly font = inject(FontSize);
  private readonly messages = inject(Messages);
  private readonly runningDay = inject(RunningDay);
  private readonly chime = inject(Shell).sounds.load('assets/client_call.mp3');
  private readonly held = new Held();

  shop: Shop = {};
  showitem: BoardEntry[] = [];
  panes = panesOf([], {});
  loading = true;
  private orders: Doc<Order>[] = [];

  get showsMessage() {
    return this.shop.pickupboard_orderstate?.message !== false;
  }

  get hasDarkBadges() {
    return getTextColorLight(this.shop.pointColor);
  }

  /** Also what the refresh button does. */
  ngOnInit() {
    void this.font.restore();
    this.held.open('screen', () => this.screen.hold('pickupBoard'));
    this.getShopdata();
  }

  goHome() {
    void this.screen.leaveWithCode(this.held);
  }

  ngOnDestroy() {
    this.held.releaseAll();
    this.chime.stop();
  }

  /** The settings are followed, because nobody walks up to a board to refresh it. */
  getShopdata() {
    let shopkey: string | undefined;
    this.held.after('patience', PATIENCE_MS, () => void this.tellNotLoaded());
    this.held.open('shop', () =>
      this.authdata.shop$.subscribe(shop => {
        if (!shop) return;
        this.held.release('patience', 'not loaded');
        this.shop = shop.data;
        if (shop.id === shopkey) this.snapworks(this.orders);
        else this.makesnap((shopkey = shop.id));
      }),
    );
  }

  makesnap(shopkey: string) {
    this.loading = true;
    this.snapworks([]);
    this.held.open('day', () => this.runningDay.follow(this.shop.resettime, day => this.followOrders(shopkey, day)));
  }

  /** What has come in lately or is wanted today, but nothing that is for a later day. */
  private followOrders(shopkey: string, day: BusinessDay) {
    const lately: Query<Order> = {
      collection: ordersPath,
      where: [
        ['detail.shopkey', '==', shopkey],
        ['orderinfo.orderdate', '>', new Date(Date.now() - LOOK_BACK_MS)],
        ['detail.processdone', '==', null],
      ],
      orderBy: ['orderinfo.orderdate'],
    };
    const isDue = ({ data }: Doc<Order>) => {
      const moment = Number(dayMoment(data, this.shop));
      // What nobody has marked as picked up would call today's guest with the same number.
      const isLastNights = moment < day.start.getTime() && Date.now() - moment > LOOK_BACK_MS;
      return !data.detail.processdone && !isForLaterDay(data, this.shop, day.end) && !isLastNights;
    };
    let known: Doc<Order>[] = [];
    const show = () => this.snapworks([...new Map(known.filter(isDue).map(doc => [doc.id, doc])).values()]);
    const next = (docs: Doc<Order>[]) => {
      known = docs;
      show();
      this.loading = false;
    };
    const untilAllAreOld = day.start.getTime() + LOOK_BACK_MS - Date.now();
    if (untilAllAreOld > 0) this.held.after('last night', untilAllAreOld + 1, show);
    this.held.open('orders', () => keepWatchingAll(this.db, [lately, ordersWantedOn(shopkey, day, this.shop)], { next }));
  }

  snapworks(orders: Doc<Order>[]) {
    const { entries, becameReady } = merge(this.showitem, orders, this.shop);
    this.orders = orders;
    this.showitem = entries;
    this.panes = panesOf(entries, this.shop);
    if (becameReady) this.readyRing();
  }

  readyRing() {
    this.chime.play();
  }

  setFontsize(level: number) {
    this.font.choose(level);
  }

  inspect(entry: BoardEntry) {
    if (this.gv.user?.developer) console.info(entry);
  }

  private tellNotLoaded() {
    const message = 'Please check your internet connection or try again later';
    return askOnce(this.held, 'not loaded', () => this.messages.alert({ header: 'Loading', message, buttons: ['Okay'] }));
  }
}
