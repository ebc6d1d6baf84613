import { inject } from '@angular/core';
import { Held } from '#platform';
import { Dialogs, Messages } from '#ui';

/** What the home page asks and tells the person at the screen. */
export class Questions {
  readonly messages = inject(Messages);
  readonly dialogs = inject(Dialogs);
  /** Ends when somebody else signs in. */
  readonly heldForPerson = new Held();
  /** Its dialogs. They go when another page comes to lie above, while the rest works on. */
  readonly heldInView = new Held();

  presentLoading(duration?: number) {
    return this.messages.loading(undefined, { duration });
  }

  presentToast(message: string, duration = 2500, color = 'dark') {
    this.messages.toast(message, { duration, color });
  }
}
