import { Directive, ElementRef, EventEmitter, Input, NgZone, type OnDestroy, Output } from '@angular/core';
import type { Release } from '#platform';
import { watchLongPress } from './long-press';

/** A second action beside the tap: `<button long-press (press)="undo()">`, or `<button (longPress)="options($event)">`. */
@Directive({
  selector: '[long-press], [longPress]',
  host: { style: 'user-select: none; -webkit-user-select: none; -webkit-touch-callout: none' },
})
export class LongPressDirective implements OnDestroy {
  /** Milliseconds. */
  @Input() delay = 500;
  @Output() readonly press = new EventEmitter<{ event: PointerEvent }>();
  @Output() readonly longPress = new EventEmitter<PointerEvent>();
  private readonly release: Release;

  constructor(host: ElementRef<HTMLElement>, zone: NgZone) {
    const held = (event: PointerEvent) =>
      zone.run(() => {
        this.press.emit({ event });
        this.longPress.emit(event);
      });
    // Outside the zone, or every move of a finger would redraw the screen.
    this.release = zone.runOutsideAngular(() => watchLongPress(host.nativeElement, () => this.delay, held));
  }

  ngOnDestroy() {
    this.release();
  }
}
