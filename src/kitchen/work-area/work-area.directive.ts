import { afterEveryRender, DestroyRef, Directive, ElementRef, inject, NgZone, output, signal } from '@angular/core';
import { Held } from '#platform';
import { REST_MS } from './steady';

/** A scroll of so few px is a slip of the finger. */
const SLIP = 5;

/** The area that holds the cards or rows: tells when fingers are at work in it, and how far it is scrolled. */
@Directive({ selector: '[appWorkArea]', exportAs: 'workArea' })
export class WorkAreaDirective {
  /** Told outside Angular's zone. */
  readonly touched = output();
  readonly rested = output();

  readonly isScrolledDown = signal(false);
  readonly hasMoreLeft = signal(false);
  readonly hasMoreRight = signal(false);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    const zone = inject(NgZone);
    const held = new Held();
    const listening = new AbortController();
    const on = (target: EventTarget, type: string, listener: () => void) =>
      zone.runOutsideAngular(() => target.addEventListener(type, listener, { passive: true, capture: true, signal: listening.signal }));

    let isTouched = false;
    const rest = () => {
      isTouched = false;
      zone.run(() => this.rested.emit());
    };
    on(this.element, 'pointerdown', () => {
      isTouched = true;
      // A drop of water on the glass never lifts.
      held.after('rest', 5 * REST_MS, rest);
      this.touched.emit();
    });
    for (const type of ['pointerup', 'pointercancel', 'scroll']) on(document, type, () => isTouched && held.after('rest', REST_MS, rest));
    on(this.element, 'scroll', () => this.horiscrollfunc());
    // Cards come and go without a scroll. The measuring waits for the frame, so that it costs no layout of its own.
    afterEveryRender(() => held.has('measure') || held.after('measure', 100, () => this.horiscrollfunc()));

    inject(DestroyRef).onDestroy(() => {
      listening.abort();
      held.releaseAll();
    });
  }

  horiScrollLeft() {
    this.element.scrollTo({ left: 0, behavior: 'smooth' });
  }

  horiScrollRight() {
    this.element.scrollTo({ left: this.element.scrollWidth, behavior: 'smooth' });
  }

  private horiscrollfunc() {
    const { scrollTop, scrollLeft, clientWidth, scrollWidth } = this.element;
    this.isScrolledDown.set(scrollTop > SLIP);
    this.hasMoreLeft.set(scrollLeft > SLIP);
    this.hasMoreRight.set(Math.ceil(scrollLeft + clientWidth) < scrollWidth);
  }
}
