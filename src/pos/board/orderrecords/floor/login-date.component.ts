/*
 * Shows a developer when the shop last signed in at the marketplace, and draws nothing for other
 * users or when there is no date to read.
 */
import { DatePipe } from '@angular/common';
import { Component, inject, Input } from '@angular/core';
import { GlobalVarService } from '#app';
import { toDate } from '#records';
import type { BoardShop } from '../feed/board-shop';

/** For developers: when the shop signed in at the marketplace. */
@Component({
  selector: 'app-login-date',
  imports: [DatePipe],
  template: `
    @if (date; as signedIn) {
      <small class="sv-help">{{ signedIn | date: 'HH:mm, E dd MMM yyyy' }} (dev)</small>
    }
  `,
  styles: ':host { display: contents }',
})
export class LoginDateComponent {
  @Input({ required: true }) shop!: BoardShop;

  private readonly gv = inject(GlobalVarService);

  protected get date() {
    // A number compares equal from one check to the next, whichever Date object it came from.
    return this.gv.user?.developer ? toDate(this.shop.shopdata?.uber?.loginDate)?.getTime() : undefined;
  }
}
