import { afterRenderEffect, Directive, ElementRef, inject, input, NgZone, type OnDestroy } from '@angular/core';

const SMALLEST = 0.15;

/** Nobody scrolls a TV. Lowers `--fit` from 1 until all that the element holds is in view; its input is whatever changes that. */
@Directive({ selector: '[appShrinkToFit]' })
export class ShrinkToFitDirective implements OnDestroy {
  readonly appShrinkToFit = input<unknown>();
  private readonly box = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly observer = inject(NgZone).runOutsideAngular(() => new ResizeObserver(() => this.fit()));

  constructor() {
    this.observer.observe(this.box);
    afterRenderEffect(() => {
      this.appShrinkToFit();
      this.fit();
    });
  }

  ngOnDestroy() {
    this.observer.disconnect();
  }

  private fit() {
    const { box } = this;
    for (let fit = 1; fit > SMALLEST; fit *= 0.9) {
      box.style.setProperty('--fit', String(fit));
      if (box.scrollHeight <= box.clientHeight && box.scrollWidth <= box.clientWidth) return;
    }
  }
}
