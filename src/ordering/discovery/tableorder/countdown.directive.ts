import { Directive, ElementRef, Input, NgZone, type OnChanges, type OnDestroy } from '@angular/core';
import { Held } from '#platform';
import type { Order } from '#records';
import { cookTimeText } from './cook-time';

/** Writes an order's cook time into its element every second, for as long as the element is there. A tick redraws nothing else. */
@Directive({ selector: '[appCountdown]', host: { role: 'timer' } })
export class CountdownDirective implements OnChanges, OnDestroy {
  @Input({ required: true }) appCountdown!: Order;

  private readonly held = new Held();

  constructor(
    private readonly display: ElementRef<HTMLElement>,
    private readonly zone: NgZone,
  ) {}

  ngOnChanges() {
    this.show(true);
    this.zone.runOutsideAngular(() => this.held.every('tick', 1000, () => this.show(false)));
  }

  ngOnDestroy() {
    this.held.releaseAll();
  }

  private show(first: boolean) {
    this.display.nativeElement.textContent = cookTimeText(this.appCountdown, new Date(), first);
  }
}
