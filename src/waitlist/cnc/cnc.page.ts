/*
 * Puts one question about one waiting party and gives back the chosen action together with the SMS
 * choice. The opener passes in the target and the party; ngOnInit() works out the SMS preset from
 * them, and the three action methods end in answer(), which closes the dialog with a result.
 * Leaving through close() passes no result.
 */
import { Component, inject, type OnInit } from '@angular/core';
import type { WaitingEntry } from '#records';
import { textsAtCall } from '#records/waitlist';
import { Dialogs, type Inputs, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import * as waitlistIcons from '../icons';
import { TwoDigitsPipe } from '../words';

useIcons(waitlistIcons);

export type ControlTarget = 'call' | 'confirm' | 'cancel';
export type ControlAction = ControlTarget | 'recall';

/** Asks before a party is called, seated or cancelled, and whether it gets an SMS. */
@Component({
  selector: 'app-cnc',
  imports: [UiModule, TwoDigitsPipe],
  templateUrl: './cnc.page.html',
  styleUrl: './cnc.page.scss',
})
export class QueueControlModal implements OnInit {
  /**
   * Declared for the type checker alone, so no such property exists on the running instance.
   */
  declare readonly opensWith: Inputs<QueueControlModal, 'target' | 'data' | 'useSMSalert' | 'SMSalertLevel' | 'connectTvList'>;
  declare readonly closesWith: { action: ControlAction; sendSMS: boolean };

  private readonly dialogs = inject(Dialogs);
  target: ControlTarget = 'call';
  data!: WaitingEntry;
  useSMSalert = false;
  SMSalertLevel: number | string = 0;
  connectTvList: readonly object[] = [];
  sendSMS = false;

  get offersCallSms() {
    return textsAtCall(this);
  }

  ngOnInit() {
    // A confirmation starts without an SMS, whatever the shop's settings are.
    this.sendSMS = this.target === 'call' ? this.offersCallSms : this.target === 'cancel' && this.useSMSalert;
  }

  callQueue() {
    // A party that already has the status 'call' is answered with 'recall', so that the opener can
    // tell a repeated call from a first one.
    this.answer(this.data.status === 'call' ? 'recall' : 'call');
  }

  confirmQueue() {
    this.answer('confirm');
  }

  cancelQueue() {
    this.answer('cancel');
  }

  close() {
    void this.dialogs.close(this);
  }

  private answer(action: ControlAction) {
    void this.dialogs.close(this, { action, sendSMS: this.sendSMS });
  }
}
