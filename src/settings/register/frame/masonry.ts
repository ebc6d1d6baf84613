import { inject, Injectable, NgZone, type OnDestroy } from '@angular/core';

/** The grid's rows and the gaps between them, in px, as its styles have them. */
const ROW_HEIGHT = 10;
const ROW_GAP = 10;

/** Lets each section span as many of the grid's low rows as it needs, so that the columns close up. It works only when a height changes. */
@Injectable()
export class Masonry implements OnDestroy {
  private readonly zone = inject(NgZone);
  private observer?: ResizeObserver;

  add(section: HTMLElement) {
    this.observer ??= this.zone.runOutsideAngular(() => new ResizeObserver(entries => entries.forEach(resizeMasonryItem)));
    this.observer.observe(section);
  }

  remove(section: HTMLElement) {
    this.observer?.unobserve(section);
  }

  ngOnDestroy() {
    this.observer?.disconnect();
  }
}

function resizeMasonryItem({ target, contentRect: { height } }: ResizeObserverEntry) {
  // A page that lies beneath another has no height, and would come back scrolled to its top.
  if (height) (target as HTMLElement).style.gridRowEnd = `span ${Math.ceil((height + ROW_GAP) / (ROW_HEIGHT + ROW_GAP))}`;
}
