import type { IonContent } from '@ionic/angular/ion-content';
import type { ShopPage } from './shop.page';

const GLIDE_MS = 300;
/** How many px short of the end count as the end. */
const NEAR_END = 10;

/** Moves the page, and lets the category bar follow the list. */
export class ShopScroll {
  /** The page's offset in px. */
  scrTop = 0;
  touchedBottom = true;
  /** A jump is under way; the bar does not follow the categories that it passes. */
  private movingCate = 0;
  /** Where the last jump ended. A short last category never reaches the top, and still stays selected. */
  private landedAt?: number;
  private content?: IonContent;
  private scroller?: HTMLElement;

  constructor(private readonly page: ShopPage) {}

  /** Scrolling is heard outside the zone: the screen is checked only when something on it changes. */
  async attach(content: IonContent) {
    const scroller = await content.getScrollElement();
    this.content = content;
    this.scroller = scroller;
    this.page.zone.runOutsideAngular(() => {
      scroller.addEventListener('scroll', () => this.logScrolling(scroller), { passive: true });
      new ResizeObserver(() => this.checkBottom(scroller)).observe(this.find('main')!);
    });
  }

  /** The height of the block above the category bar and the tabs' bodies. */
  get shopinfoHeight() {
    return this.find('app-shop-summary')?.offsetHeight ?? 0;
  }

  async gotocate(slug: string) {
    const anchor = this.anchors().find(candidate => candidate.slug === slug);
    if (!anchor) return;
    this.page.selectedCat = slug;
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
    await this.page.zone.runOutsideAngular(() => this.content?.scrollToPoint(0, top, duration));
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
    if (touchedBottom !== this.touchedBottom) this.page.zone.run(() => (this.touchedBottom = touchedBottom));
  }

  private follow() {
    const { page } = this;
    if (page.groupfunc_client || page.loading || page.activeTab !== 'menu') return;
    const anchors = this.anchors();
    const slug = (anchors.findLast(anchor => anchor.topVal <= this.scrTop + 1) ?? anchors.at(0))?.slug;
    if (slug !== undefined && slug !== page.selectedCat) page.zone.run(() => (page.selectedCat = slug));
  }

  /** For each category, the offset at which its head stands just below the bar. Measured when needed, as folding moves them. */
  private anchors() {
    const main = this.find('main');
    if (!main) return [];
    const origin = main.getBoundingClientRect().top + (this.find('app-category-bar')?.offsetHeight ?? 0);
    return [...main.querySelectorAll('[id^="catehead-"]')].map(head => ({
      slug: head.id.slice('catehead-'.length),
      topVal: Math.round(head.getBoundingClientRect().top - origin),
    }));
  }

  private find(selector: string) {
    return (this.scroller?.getRootNode() as ShadowRoot | undefined)?.host.querySelector<HTMLElement>(selector);
  }
}
