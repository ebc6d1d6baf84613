import { Directive, Input } from '@angular/core';
import { cookTimeText, type TimedOrder } from './cook-time';
import { LiveText } from './live.directives';

/** Shows an order's cook time in its element, second by second. */
@Directive({ selector: '[appCountdown]', host: { role: 'timer' } })
export class CountdownDirective extends LiveText {
  @Input({ required: true }) appCountdown?: TimedOrder;

  protected valueAt(now: Date) {
    return this.appCountdown && cookTimeText(this.appCountdown, now);
  }
}
