import { inject, Injectable } from '@angular/core';
import { DeviceClock, type Held } from '#platform';
import { dateText } from '../date-text';
import { Messages } from '../messages/messages';
import { whileShown } from '../messages/while-shown';

/** For screens that show a day's orders: on a device whose clock is wrong they are right for another day, or hide the latest ones. */
@Injectable({ providedIn: 'root' })
export class WrongClock {
  private readonly clock = inject(DeviceClock);
  private readonly messages = inject(Messages);

  follow(held: Held) {
    held.open('device clock', () => this.clock.whenWrong(() => this.tell(held)));
  }

  private tell(held: Held) {
    const message = `It says ${dateText(new Date(), 'd MMM y, h:mm a')}. Please set it, or new orders will not show here.`;
    void whileShown(held, 'wrong clock', this.messages.alert({ header: "This device's clock is wrong", message }));
  }
}
