import {
  type AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  ContentChildren,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  NgZone,
  type OnChanges,
  type OnDestroy,
  Output,
  type QueryList,
  ViewChild,
  ViewEncapsulation,
} from '@angular/core';
import type Swiper from 'swiper';
import type { SlideOptions } from './engine';

/**
 * Each child is a slide: `<app-slides [options]="{ autoplay: 5000 }" [(index)]="shown"> @for (…) { <article>…</article> } </app-slides>`.
 * For `loop`, mark each with `#slide`; unmarked slides wind back in place of running in a ring.
 * The first slide shows at once; what moves them is loaded afterwards.
 */
@Component({
  selector: 'app-slides',
  template: `
    <div #row class="swiper-wrapper"><ng-content /></div>
    <div class="swiper-pagination"></div>
  `,
  styleUrl: './slides.component.css',
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'swiper', '[class.free-width]': 'options.perView === "auto"' },
})
export class SlidesComponent implements AfterViewInit, OnChanges, OnDestroy {
  @Input() options: SlideOptions = {};
  /** The slide in view, counted from 0. */
  @Input() index = 0;
  @Output() readonly indexChange = new EventEmitter<number>();
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef);
  private readonly zone = inject(NgZone);
  @ContentChildren('slide', { read: ElementRef }) private marked!: QueryList<ElementRef<HTMLElement>>;
  @ViewChild('row') private row!: ElementRef<HTMLElement>;

  private start?: typeof import('./engine').startSlides;
  private swiper?: Swiper;
  private running = { options: '', slides: new Set<Element>() };
  private observer?: MutationObserver;

  ngAfterViewInit() {
    // Outside the zone, or every frame of a swipe would redraw the screen.
    this.zone.runOutsideAngular(() => {
      this.observer = new MutationObserver(() => this.refresh());
      this.observer.observe(this.row.nativeElement, { childList: true });
      import('./engine').then(
        ({ startSlides }) => {
          this.start = startSlides;
          this.refresh();
        },
        error => console.warn('The slides stay where they are.', error),
      );
    });
  }

  ngOnChanges() {
    // After this check: moving may report another index, and the slides may be about to change too.
    this.zone.runOutsideAngular(() => queueMicrotask(() => this.refresh()));
  }

  ngOnDestroy() {
    this.observer?.disconnect();
    this.observer = undefined;
    this.swiper?.destroy(true, false);
  }

  next() {
    this.zone.runOutsideAngular(() => this.swiper?.slideNext());
  }

  previous() {
    this.zone.runOutsideAngular(() => this.swiper?.slidePrev());
  }

  private refresh() {
    if (!this.start || !this.observer) return;
    const slides = [...this.row.nativeElement.children];
    const options = JSON.stringify(this.options);
    const { running } = this;
    if (options === running.options && slides.length === running.slides.size && slides.every(slide => running.slides.has(slide))) {
      if (this.swiper && this.swiper.realIndex !== this.index) this.swiper.slideToLoop(this.index);
      return;
    }

    this.running = { options, slides: new Set(slides) };
    this.swiper?.off('realIndexChange');
    this.swiper?.destroy(true, true);
    for (const slide of slides) slide.classList.add('swiper-slide');
    // A ring moves its slides about, and only the template still knows their order.
    for (const { nativeElement } of this.marked) this.row.nativeElement.append(nativeElement);
    this.swiper = this.start(this.host.nativeElement, this.options, this.index, this.marked.length);
    this.swiper.on('realIndexChange', swiper => this.report(swiper.realIndex));
    if (slides.length && this.index >= slides.length) this.report(slides.length - 1);
  }

  private report(index: number) {
    if (index === this.index || Number.isNaN(index)) return;
    this.index = index;
    if (this.indexChange.observed) this.zone.run(() => this.indexChange.emit(index));
  }
}
