import { type AfterViewInit, Component, ElementRef, inject, NgZone, type OnInit, ViewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { GlobalVarService } from '#app';
import { environment } from '#platform';
import { ChosenDirective } from '#ui/chosen';
import { UiModule } from '#ui/controls';
import { MenuSectionsComponent } from '../public-menu/menu/menu-sections.component';
import { PublicMenu } from '../public-menu/menu/public-menu';

const GLIDE_MS = 500;
const HEAD = 'catehead-';

/** The public menu under the shop's name, with a category bar and the cart. Developers get their own shop, others the demo shop. */
@Component({
  selector: 'app-site',
  imports: [UiModule, ChosenDirective, MenuSectionsComponent],
  providers: [PublicMenu],
  templateUrl: './site.page.html',
  styleUrl: './site.page.scss',
})
export class SitePage implements OnInit, AfterViewInit {
  readonly gv = inject(GlobalVarService);
  readonly menu = inject(PublicMenu);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef);
  private readonly zone = inject(NgZone);

  /** Unset, it is the first. */
  selectedCat?: string;
  /** How many taps are still scrolling. The bar does not follow the categories that they pass. */
  private moves = 0;
  /** Where the last of them ended. A short last category never reaches the top, and still stays selected. */
  private landedAt?: number;
  private scroller?: HTMLElement;
  @ViewChild(IonContent) private content!: IonContent;

  ngOnInit() {
    const { user } = this.gv;
    void this.menu.open((user?.developer && user.shopkey) || environment.demoShopkey);
  }

  async ngAfterViewInit() {
    const scroller = (this.scroller = await this.content.getScrollElement());
    this.zone.runOutsideAngular(() => scroller.addEventListener('scroll', () => this.logScrolling(scroller.scrollTop), { passive: true }));
  }

  async gotocate(slug: string) {
    this.selectedCat = slug;
    const top = this.catArrInit().find(head => head.slug === slug)?.topVal;
    this.moves++;
    await this.zone.runOutsideAngular(() => this.content.scrollToPoint(0, top, GLIDE_MS));
    this.moves--;
    this.landedAt = this.scroller?.scrollTop;
  }

  private logScrolling(offset: number) {
    if (this.moves || offset === this.landedAt) return;
    this.landedAt = undefined;
    const slug = this.catArrInit().findLast(({ topVal }) => topVal <= offset + 1)?.slug;
    if (slug !== this.selectedCat) this.zone.run(() => (this.selectedCat = slug));
  }

  private catArrInit() {
    const heads = this.host.nativeElement.querySelectorAll<HTMLElement>(`[id^="${HEAD}"]`);
    return [...heads].map(head => ({ slug: head.id.slice(HEAD.length), topVal: head.offsetTop }));
  }
}
