import { DestroyRef, Directive, effect, ElementRef, inject, input, NgZone, output } from '@angular/core';

/** The height of the list's grid rows, and the room between two cards, in px. */
const ROW = 4;
const GAP = 12;

/** A card takes as many of the grid's thin rows as it is high, so a short card leaves no hole beside a long one. */
@Directive({ selector: '[appPacked]' })
export class PackedDirective {
  constructor({ nativeElement: card }: ElementRef<HTMLElement>, zone: NgZone, destroy: DestroyRef) {
    zone.runOutsideAngular(() => {
      const observer = new ResizeObserver(([{ contentRect }]) => {
        // A board beneath another page has no size; its cards keep their places for its return.
        if (contentRect.height) card.style.gridRowEnd = `span ${Math.ceil((contentRect.height + GAP) / ROW)}`;
      });
      observer.observe(card);
      destroy.onDestroy(() => observer.disconnect());
    });
  }
}

/** Tells when its element has come into view, once for each value that it is given. */
@Directive({ selector: '[appListEnd]' })
export class ListEndDirective {
  readonly appListEnd = input.required<number>();
  readonly reached = output();

  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    effect(onCleanup => {
      this.appListEnd();
      const observer = new IntersectionObserver(entries => entries.at(-1)?.isIntersecting && this.reached.emit());
      observer.observe(nativeElement);
      onCleanup(() => observer.disconnect());
    });
  }
}
