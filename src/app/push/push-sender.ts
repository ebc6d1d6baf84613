import { inject, Injectable } from '@angular/core';
import { CloudFunctions } from '#platform';
import { Messages } from '#ui';
import { GlobalVarService } from '../global-var.service';

export interface OutgoingPush {
  /** A topic: a person's uid, a shop's key or "adminnoti". */
  target: string;
  title: string;
  body: string;
  sound: string;
  /** Tells the receiving app how to react. */
  type?: string;
}

/** Sends pushes, from a browser too. */
@Injectable({ providedIn: 'root' })
export class PushSender {
  private readonly gv = inject(GlobalVarService);
  private readonly functions = inject(CloudFunctions);
  private readonly messages = inject(Messages);

  /** Shows nothing; false when the push did not go out. */
  async send({ target, title, body, sound, type }: OutgoingPush): Promise<boolean> {
    try {
      await this.functions.get('/sendNoti', { uid: target, title, body, sound, type }, { relay: true });
      return true;
    } catch (error) {
      console.warn('The push was not sent.', error);
      return false;
    }
  }

  /** From the signed-in person to somebody else, with a toast that tells how it went. */
  async sendNoti(sound: string, title: string, body: string, target: string | null | undefined) {
    if (!this.gv.user || !target || target === this.gv.user.uid) return;
    const sent = await this.send({ target, title, body, sound });
    this.messages.toast(sent ? 'Notification has sent.' : 'Please call to the restaurant.', { duration: 2500 });
  }
}
