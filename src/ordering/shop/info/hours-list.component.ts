import { Component, Input } from '@angular/core';
import { ShopStatus, hoursText } from '#records';
import type { ShopState } from '../shop/shop-state';

/** The week, beginning with the day whose hours are running. */
@Component({
  selector: 'app-hours-list',
  templateUrl: './hours-list.component.html',
  styleUrl: './hours-list.component.scss',
})
export class HoursListComponent {
  @Input({ required: true }) shop!: ShopState;

  protected readonly hoursText = hoursText;

  protected get temporarilyClosed() {
    return this.shop.facts.shopstatus === ShopStatus.temporarilyClosed;
  }

  /** "1h 30m", "2h", "15m"; empty when it comes to less than a minute. */
  protected get lastOrder() {
    const { lastorderHour, lastorderMin } = this.shop.facts;
    return [lastorderHour && `${lastorderHour}h`, lastorderMin && `${lastorderMin}m`].filter(Boolean).join(' ');
  }
}
