import { inject, Injector } from '@angular/core';
import { AuthDataService, type AutoConfirmMode, deviceKeys } from '#app';
import { ConfirmLog } from '#app/auto-confirm';
import { modeQuestion, preparingTimeQuestion } from '#app/devices';
import { OrderState } from '#records';
import { BoardPart } from '../board-part';
import type { BoardDay } from '../feed/board-day';

const WATCHDOG_MS = 5000;

const SELF_TEST_MS = 2000;

const MINUTES = ['10', '15', '20', '25', '30', '35', '40', '50'];

/** Where staff switch this device's automatic confirmation. The session does the confirming. */
export class AutoConfirmSwitch extends BoardPart {
  private readonly authdata = inject(AuthDataService);
  private readonly injector = inject(Injector);

  /** The watchdog of automatic confirmation has written its one log entry. */
  recordAutoConfirmErr = false;

  constructor(private readonly day: BoardDay) {
    super();
  }

  async autoorderconfirmAlert() {
    const mode = await this.screen.ask('auto confirm', () => this.messages.choose(modeQuestion(this.gv.autoorderconfirm)));
    if (mode === undefined) return;
    if (!mode) return this.switchOff('ordermanagement_autoconfirmOFFPopUp');
    if (mode === '2') return this.setAutoConfirmTime('2');
    await this.switchOn(mode);
    if (this.shop.favTools['autoorderconfirm'] == null) await this.shop.change({ 'favTools.autoorderconfirm': true }, 'The favourite');
  }

  async setAutoConfirmTime(mode: AutoConfirmMode) {
    const { options, ok } = preparingTimeQuestion(MINUTES, this.gv.autoorderconfirmTime);
    const question = { header: 'Set Preparing Time', message: 'Estimated preparation time', options, ok };
    const time = await this.screen.ask('auto confirm', () => this.messages.choose(question));
    if (time === undefined) return;
    this.gv.autoorderconfirmTime = time;
    this.storage.save(deviceKeys.autoorderconfirmTime, time);
    await this.switchOn(mode);
    await this.shop.change({ preparingTime: time }, 'The preparing time for customers');
  }

  private async switchOn(mode: AutoConfirmMode) {
    this.gv.autoorderconfirm = mode;
    this.storage.save(deviceKeys.autoorderconfirm, mode);
    await this.authdata.subscribe_autoconfirm();
    this.screen.presentToast('Started Auto Confirm');
  }

  /** `control` names for the log where it was switched off. */
  async switchOff(control: string) {
    this.gv.autoorderconfirm = false;
    this.storage.save(deviceKeys.autoorderconfirm, false);
    await this.authdata.unsubscribe_autoconfirm();
    this.screen.presentToast('Disabled Auto Confirm');
    await this.injector.get(ConfirmLog).record(control);
  }

  /** An order that is still new after a while has been missed: a listener that is opened anew sees it again. */
  checkAutoConfirm(orderkey: string) {
    this.screen.held.after(`confirmation of ${orderkey}`, WATCHDOG_MS, () => {
      if (!this.gv.autoorderconfirm || this.day.dockets.get(orderkey)?.detail.state !== OrderState.new) return;
      void this.authdata.subscribe_autoconfirm();
      console.warn('reconnect_autoconfirm');
      if (!this.recordAutoConfirmErr) void this.injector.get(ConfirmLog).record('reconnect_autoconfirm');
      this.recordAutoConfirmErr = true;
    });
  }

  async selfTest() {
    const isMain = await this.screen.ask('self test', () =>
      this.messages.confirm({
        header: 'Check main POS',
        message: 'Is this main POS?\nMain POS includes auto order confirm test.',
        cancel: "No, it isn't",
        ok: 'Yes, it is.',
      }),
    );
    if (!isMain) return;
    this.messages.loading('Starting Self Test...', { duration: SELF_TEST_MS });
    if (this.gv.autoorderconfirm) await this.authdata.subscribe_autoconfirm();
  }
}
