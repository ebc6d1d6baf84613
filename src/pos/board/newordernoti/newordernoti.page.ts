import { Component, inject } from '@angular/core';
import { Dialogs, type Inputs } from '#ui';

const SWIPE_PX = 60;

/** Covers the board, so that a customer's order is noticed from across the room. */
@Component({
  selector: 'app-newordernoti',
  templateUrl: './newordernoti.page.html',
  styleUrl: './newordernoti.page.scss',
  host: { '(click)': 'close()', '(touchstart)': 'touch($event)', '(touchend)': 'lift($event)' },
})
export class NewordernotiPage {
  private readonly dialogs = inject(Dialogs);

  declare readonly opensWith: Inputs<NewordernotiPage, 'ordercount'>;
  declare readonly closesWith: { gotoneworder: true };

  /** The board's own record, so the number follows its orders. */
  ordercount?: { total: number };
  private touchedAt = 0;

  gotoneworder(tap: Event) {
    tap.stopPropagation();
    void this.dialogs.leave(this, '/orderrecords', { gotoneworder: true });
  }

  close() {
    void this.dialogs.leave(this, '/orderrecords');
  }

  touch({ changedTouches }: TouchEvent) {
    this.touchedAt = changedTouches[0].clientY;
  }

  lift({ changedTouches }: TouchEvent) {
    if (changedTouches[0].clientY - this.touchedAt > SWIPE_PX) this.close();
  }
}
