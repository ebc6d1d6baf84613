import { Injectable } from '@angular/core';
import { DeviceLock, GlobalVarService } from '#app';
import { PushSender } from '#app/push';
import { type AlertOptions, Messages } from '#ui';

type Trouble = AlertOptions & { header: string; message: string; buttons?: string[] };

/** Tells staff of trouble with a printer: on this screen, or on their phones while guests hold the device. */
@Injectable({ providedIn: 'root' })
export class StaffAlerts {
  constructor(
    private readonly gv: GlobalVarService,
    private readonly messages: Messages,
    private readonly lock: DeviceLock,
    private readonly push: PushSender,
  ) {}

  get areElsewhere() {
    return !!this.lock.screen();
  }

  retrying(text: string) {
    if (!this.areElsewhere) this.messages.toast(text, { position: 'top', duration: 1800 });
  }

  /** Settles when it has been read, or was sent. */
  async tell(trouble: Trouble): Promise<void> {
    if (this.areElsewhere) await this.send(trouble);
    else await this.messages.alert(trouble);
  }

  private async send({ header, subHeader, message }: Trouble) {
    const body = subHeader ? `${subHeader}\n${message}` : message;
    const target = this.gv.user?.shopkey;
    if (target) await this.push.send({ target, title: header, body, sound: 'default', type: 'important' });
  }
}
