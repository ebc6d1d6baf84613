import Swiper from 'swiper';
import { EffectFade, Pagination, Zoom } from 'swiper/modules';

export interface SlideOptions {
  /** Milliseconds from slide to slide. It goes on after a touch, and starts again after the last slide. */
  autoplay?: number;
  /** The first slide follows the last without a way back. */
  loop?: boolean;
  /** Slides in view; with "auto" each is as wide as its own style says. */
  perView?: number | 'auto';
  /** Px between two slides. */
  gap?: number;
  centered?: boolean;
  /** Cross-fade in place of moving. */
  fade?: boolean;
  /** Pinch or double-tap the content of a slide's `.swiper-zoom-container`. */
  zoom?: boolean | { maxRatio: number; toggle: boolean };
  dots?: boolean;
  autoHeight?: boolean;
  /** False leaves moving to the screen's own buttons. */
  swipe?: boolean;
  /** Px that a finger travels before the slides follow. */
  threshold?: number;
}

export function startSlides(host: HTMLElement, options: SlideOptions, first: number, movable: number): Swiper {
  const { autoplay, perView = 1, gap = 0, threshold = 5, swipe = true } = options;
  // A ring needs slides to spare on both sides.
  const loop = !!options.loop && movable > (perView === 'auto' ? 2 : Math.ceil(perView)) + (options.centered ? 1 : 0);
  const swiper = new Swiper(host, {
    modules: [EffectFade, Pagination, Zoom],
    initialSlide: first,
    loop,
    rewind: !!options.loop && !loop,
    slidesPerView: perView,
    spaceBetween: gap,
    centeredSlides: !!options.centered,
    effect: options.fade ? 'fade' : 'slide',
    fadeEffect: { crossFade: true },
    speed: options.fade ? 800 : 300,
    zoom: options.zoom ?? false,
    pagination: !!options.dots && { el: host.querySelector<HTMLElement>(':scope > .swiper-pagination'), clickable: true },
    autoHeight: !!options.autoHeight,
    allowTouchMove: swipe,
    threshold,
  });
  if (autoplay) playOn(swiper, autoplay);
  return swiper;
}

/** Swiper's own autoplay counts down in every frame, so a page that only stands open would never rest. */
function playOn(swiper: Swiper, ms: number) {
  let timer: ReturnType<typeof setTimeout>;
  const stop = () => clearTimeout(timer);
  const wait = () => {
    stop();
    timer = setTimeout(next, ms);
  };
  const next = () => {
    if (swiper.isEnd && !swiper.params.loop) swiper.slideTo(0);
    else swiper.slideNext();
    wait();
  };
  swiper.on('sliderMove', stop);
  swiper.on('touchEnd', wait);
  swiper.on('slideChange', wait);
  swiper.on('destroy', stop);
  wait();
}
