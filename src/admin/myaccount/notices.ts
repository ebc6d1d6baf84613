import { inject } from '@angular/core';
import { AuthDataService, deviceKeys, GlobalVarService } from '#app';
import { Database, DeviceStorage, Held, Shell } from '#platform';
import { PrinterService } from '#printing';
import { userPath } from '#records';
import { Messages, tellFailure, tellIfQueued } from '#ui';

/** A device holds these topics while it refuses notices of customers' orders, or of staff's. */
const REFUSALS = { co: 'rej_co', so: 'rej_so' };

const LONGEST_ALARM = 60;
const SLIDER_REST_MS = 800;

/** What this device tells its person of, and how loudly. */
export class Notices {
  private readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly db = inject(Database);
  private readonly shell = inject(Shell);
  private readonly storage = inject(DeviceStorage);
  private readonly printfunc = inject(PrinterService);

  noti_ps = true;
  noti_co = !this.gv.get_notireject().includes(REFUSALS.co);
  noti_so = !this.gv.get_notireject().includes(REFUSALS.so);
  /** The slider's seconds are yet to be stored. */
  nowSaving = false;
  printerBeep = true;
  /** Never released: the slider's last value is stored also when the page is left. */
  private readonly alarmWrite = new Held();

  constructor(private readonly messages: Messages) {}

  readPrinterBeep() {
    void this.storage
      .get(deviceKeys.printerBeepSound)
      .then(stored => this.printfunc.togglePrinterBeep((this.printerBeep = stored ?? true)));
  }

  /** The person's own notices, or one of the two kinds of orders. */
  async notiset(kind: 'ps' | keyof typeof REFUSALS) {
    const { gv, authdata, noti_ps, noti_co, noti_so } = this;
    gv.set_notireject([...(noti_co ? [] : [REFUSALS.co]), ...(noti_so ? [] : [REFUSALS.so])]);
    if (!this.shell.native || !gv.user) return;

    const topic = kind === 'ps' ? gv.user.uid : REFUSALS[kind];
    if ({ ps: noti_ps, co: !noti_co, so: !noti_so }[kind]) {
      gv.set_subscribe_notilist(topic);
      await authdata.scribefcm(topic);
    } else {
      gv.remove_subscribe_notilist(topic);
      await authdata.clearfcm(topic);
    }
  }

  stopnotiset(seconds: number) {
    const uid = this.gv.user?.uid;
    this.gv.stopnotisound_sec = seconds;
    this.nowSaving = true;
    this.alarmWrite.after('seconds', SLIDER_REST_MS, () => {
      void this.storeAlarm(uid, seconds).then(() => (this.nowSaving = this.alarmWrite.has('seconds')));
    });
  }

  async stopnoti_alert() {
    const typed = await this.messages.prompt({
      header: 'Set time to stop notification',
      message: '0 ~ 60',
      field: { type: 'number', placeholder: 'number only', label: 'Sotp Noti' },
      ok: 'Set',
    });
    if (typed === undefined) return;
    const seconds = Number(typed);
    if (seconds >= 0 && seconds <= LONGEST_ALARM) await this.storeAlarm(this.gv.user?.uid, seconds);
    else this.messages.toast('Please enter number in 0 ~ 60');
  }

  printerBeepChanged() {
    this.printerBeep = !this.printerBeep;
    this.printfunc.togglePrinterBeep(this.printerBeep);
    this.storage.save(deviceKeys.printerBeepSound, this.printerBeep);
  }

  /** The session brings the stored value into `gv`, also the old one after a refusal. */
  private async storeAlarm(uid: string | undefined, stopnotisound_sec: number) {
    try {
      if (uid) tellIfQueued(this.messages, await this.db.update(userPath(uid), { stopnotisound_sec }));
    } catch (error) {
      tellFailure(this.messages, 'The seconds were not saved.', error);
    }
  }
}
