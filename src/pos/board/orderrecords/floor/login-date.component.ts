import { DatePipe } from '@angular/common';
import { Component, input } from '@angular/core';
import { toDate } from '#records';
import type { Board } from '../../board';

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
  readonly board = input.required<Board>();

  protected get date() {
    const { gv, shopdata } = this.board();
    return gv.user?.developer ? toDate(shopdata?.uber?.loginDate)?.getTime() : undefined;
  }
}
