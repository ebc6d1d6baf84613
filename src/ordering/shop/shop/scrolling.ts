import { inject, NgZone } from '@angular/core';
import type { IonContent } from '@ionic/angular/ion-content';
import type { GroupCategory } from '#records';
import { ALL } from './menu/blocks';
import type { ShopMenu } from './menu/shop-menu';
import type { ShopState, ShopTab } from './shop-state';

const GLIDE_MS = 300;
/** How many px short of the end count as the end. */
const NEAR_END = 10;

/** Moves the guest to a tab, a group or a category, and lets the category bar follow the list. */
export class ShopScroll {
  private readonly zone = inject(NgZone);

  /** The page's offset in px. */
  scrTop = 0;
  touchedBottom = true;
  /** How many jumps are under way. The bar does not follow the categories that one passes. */
  private movingCate = 0;
  /** Where the last jump ended. A short last category never reaches the top, and still stays selected. */
  private landedAt?: number;
  private content?: IonContent;
  private scroller?: HTMLElement;
  /** All that scrolls. */
  private body?: HTMLElement;

  constructor(
    private readonly shop: ShopState,
    private readonly menu: ShopMenu,
  ) {}

  /** Scrolling is heard outside the zone: the screen is checked only when something on it changes. */
  async attach(content: IonContent, body: HTMLElement) {
    const scroller = await content.getScrollElement();
    this.content = content;
    this.scroller = scroller;
    this.body = body;
    this.zone.runOutsideAngular(() => {
      scroller.addEventListener('scroll', () => this.logScrolling(scroller), { passive: true });
      new ResizeObserver(() => this.checkBottom(scroller)).observe(body);
    });
  }

  /** The height of the block above the category bar and the tabs' bodies. */
  get shopinfoHeight() {
    return this.heightOf('app-shop-summary');
  }

  shoptabChange(tab: ShopTab) {
    const { shop, menu } = this;
    if (tab === 'menu') menu.groupfunc_client_selected = '';
    if (tab === shop.activeTab) void this.toBody();
    else this.rewind();
    if (tab === 'menu' && !shop.groupfunc_client) menu.selectedCat = menu.categories[0]?.slug ?? '';
    shop.activeTab = tab;
  }

  clickGroupCat(group: GroupCategory) {
    this.menu.selectGroup(group);
    this.menu.groupfunc_client_selected = group.name;
    void this.toBody();
  }

  showcate(slug = ALL) {
    this.menu.selectedCat = slug;
    void this.toBody();
  }

  goPrevCategory() {
    this.showcate(this.menu.getPrevCategory()?.slug);
  }

  goNextCategory() {
    this.showcate(this.menu.getNextCategory()?.slug);
  }

  async gotocate(slug: string) {
    const anchor = this.catArrInit().find(candidate => candidate.slug === slug);
    if (!anchor) return;
    this.menu.selectedCat = slug;
    await this.jump(anchor.topVal);
  }

  async gotop() {
    await this.jump(0);
    this.follow();
  }

  /** Brings the start of the tab's body to the top. */
  toBody() {
    return this.jump(this.shopinfoHeight);
  }

  /** Another tab's body starts at its beginning, wherever the last one was left. */
  rewind() {
    if (this.scroller) this.scroller.scrollTop = Math.min(this.scroller.scrollTop, this.shopinfoHeight);
  }

  async jump(top: number, duration = GLIDE_MS) {
    this.movingCate++;
    await this.zone.runOutsideAngular(() => this.content?.scrollToPoint(0, top, duration));
    this.movingCate--;
    this.landedAt = this.scroller?.scrollTop;
  }

  private logScrolling(scroller: HTMLElement) {
    this.scrTop = scroller.scrollTop;
    this.checkBottom(scroller);
    if (this.movingCate || this.scrTop === this.landedAt) return;
    this.landedAt = undefined;
    this.follow();
  }

  private checkBottom({ scrollTop, clientHeight, scrollHeight }: HTMLElement) {
    const touchedBottom = scrollTop + clientHeight + NEAR_END >= scrollHeight;
    if (touchedBottom !== this.touchedBottom) this.zone.run(() => (this.touchedBottom = touchedBottom));
  }

  private follow() {
    const { shop, menu } = this;
    if (shop.groupfunc_client || shop.loading || shop.activeTab !== 'menu') return;
    const anchors = this.catArrInit();
    const slug = (anchors.findLast(anchor => anchor.topVal <= this.scrTop + 1) ?? anchors.at(0))?.slug;
    if (slug !== undefined && slug !== menu.selectedCat) this.zone.run(() => (menu.selectedCat = slug));
  }

  /** For each category, the offset at which its head stands just below the bar. Measured when needed, as folding moves them. */
  private catArrInit() {
    if (!this.body) return [];
    const origin = this.body.getBoundingClientRect().top + this.heightOf('app-category-bar');
    return [...this.body.querySelectorAll('[id^="catehead-"]')].map(head => ({
      slug: head.id.slice('catehead-'.length),
      topVal: Math.round(head.getBoundingClientRect().top - origin),
    }));
  }

  private heightOf(selector: string) {
    return this.body?.querySelector<HTMLElement>(selector)?.offsetHeight ?? 0;
  }
}
