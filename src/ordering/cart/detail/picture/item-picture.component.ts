import { Component, DestroyRef, ElementRef, inject, Input, NgZone, type OnChanges, type OnInit } from '@angular/core';
import type { IonContent } from '@ionic/angular/ion-content';
import { Held } from '#platform';
import type { MenuItem } from '#records';
import { PictureDirective } from '#ui';
import { type SlideOptions, SlidesComponent } from '#ui/slides';

/** As long as the change of size in the styles. */
const ZOOM_TIME = 300;
const PASSING: SlideOptions = { dots: true, autoplay: 5000 };
const CLOSE_UP: SlideOptions = { dots: true, zoom: { maxRatio: 2, toggle: false } };

/** The item's pictures. They stay at the top and shrink as the page scrolls; a tap shows them whole. */
@Component({
  selector: 'app-item-picture',
  imports: [PictureDirective, SlidesComponent],
  templateUrl: './item-picture.component.html',
  styleUrl: './item-picture.component.scss',
  host: { '[class]': 'phase', '[class.on]': 'containerZoomed', '[style.height.px]': 'defaultImageSize' },
})
export class ItemPictureComponent implements OnChanges, OnInit {
  @Input() menu?: MenuItem;
  @Input() defaultImageSize = 200;
  /** What the pictures stand at the top of. */
  @Input({ required: true }) content!: IonContent;

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef);
  private readonly zone = inject(NgZone);
  private readonly held = new Held(inject(DestroyRef));
  addresses: (string | undefined)[] = [];
  phase: 'zoomoutEnd' | 'zoominStart' | 'zoominEnd' | 'zoomoutStart' = 'zoomoutEnd';
  /** Px that the pictures fill while they are zoomed. */
  fullHeight = 0;
  private scroller?: HTMLElement;

  get containerZoomed() {
    return this.phase === 'zoominStart' || this.phase === 'zoominEnd';
  }

  ngOnChanges() {
    this.addresses = (this.menu?.imglist?.length ? this.menu.imglist : [this.menu?.img]).map(picture => picture?.url);
  }

  ngOnInit() {
    // Outside the zone, or every frame of a scroll would check the whole menu behind this screen.
    void this.zone.runOutsideAngular(async () => {
      const scroller = (this.scroller = await this.content.getScrollElement());
      scroller.addEventListener('scroll', () => this.imgtoggleScrolling(scroller.scrollTop), { passive: true });
    });
  }

  /** A picture that is looked at closely is not moved on. */
  get slideOpts(): SlideOptions {
    return this.phase === 'zoominEnd' ? CLOSE_UP : PASSING;
  }

  slideClick() {
    if (this.held.has('zoom')) return;
    const zoomIn = !this.containerZoomed;
    this.fullHeight = this.scroller?.clientHeight ?? this.defaultImageSize;
    this.content.scrollY = !zoomIn;
    this.phase = zoomIn ? 'zoominStart' : 'zoomoutStart';
    this.held.after('zoom', ZOOM_TIME, () => (this.phase = zoomIn ? 'zoominEnd' : 'zoomoutEnd'));
  }

  private imgtoggleScrolling(offset: number) {
    this.host.nativeElement.style.setProperty('--scrolled', `${Math.min(offset, this.defaultImageSize)}px`);
  }
}
