import { inject, Injector } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AppAddress, GlobalVarService, ServerTimeService } from '#app';
import { Database, environment, keepWatching, serverTime } from '#platform';
import { docIn, localDate, shopClock, toDate } from '#records';
import { type AttendanceCode, attendanceCodesPath, CODE_SECONDS } from '#records/roster';
import { fetchedService, tellFailure } from '#ui';
import type { RosterSession } from '../session';

const PAUSE_MS = 3000;

export interface CurrentCode {
  code: string;
  /** The address that the QR image holds. */
  value: string;
  data: AttendanceCode;
}

/** The codes by which staff start and finish work, on the device that shows or prints them. */
export class AttendanceCodes {
  private readonly appAddress = inject(AppAddress);
  private readonly db = inject(Database);
  private readonly gv = inject(GlobalVarService);
  private readonly serverTime = inject(ServerTimeService);
  private readonly nav = inject(NavController);
  private readonly injector = inject(Injector);

  /** The shop's code, whoever has made it. */
  current?: CurrentCode;
  /** The one that this device has made last. */
  generated?: { code: string; shopkey: string; timelimit: number };
  /** By how many milliseconds the server's clock is ahead, once that is known. */
  serverAhead?: number;
  /** What came of the last scan on this device. */
  afterValidating: '' | 'success' | 'expired' | 'failed' = '';
  private origin = environment.appWebOrigin;

  constructor(private readonly session: RosterSession) {}

  get showQRcode_thisDevice() {
    return !!this.current && this.current.code === this.generated?.code;
  }

  /** Seconds for which this device takes the current code to be good. */
  get timelimit() {
    return (this.showQRcode_thisDevice && this.generated?.timelimit) || CODE_SECONDS.shown;
  }

  watchingCode() {
    this.session.held.release('codes', 'expiry', 'server clock');
    this.current = undefined;
    if (!this.session.viewer.generates) return;
    const collection = attendanceCodesPath(this.session.shopkey);
    this.session.held.open('codes', () =>
      keepWatching(
        this.db,
        { collection },
        {
          next: ({ docs }) => {
            const doc = docs.find(({ id }) => id === this.generated?.code) ?? docs.at(0);
            this.current = doc && { code: doc.id, value: this.addressOf(doc.id), data: doc.data };
            this.autoExpiredCheck();
          },
        },
      ),
    );
    this.session.held.latest('server clock', this.serverTime.getServerTime()).then(
      time => {
        this.serverAhead = +time - Date.now();
        this.autoExpiredCheck();
      },
      error => console.warn("Codes go by this device's clock.", error),
    );
  }

  /** Ends the current code when its time is up, by the server's clock. */
  autoExpiredCheck() {
    const { current } = this;
    const { held } = this.session;
    held.release('expiry');
    if (!current || current.data.expired) return;
    // Somebody else's code is left alone until the server's time is known.
    if (this.serverAhead === undefined && !this.showQRcode_thisDevice) return;
    const age = Date.now() + (this.serverAhead ?? 0) - +toDate(current.data.createdDate);
    const path = docIn(attendanceCodesPath(this.session.shopkey), current.code);
    held.after('expiry', Math.max(this.timelimit * 1000 - age, 1000), () => {
      // It may have been scanned or replaced this very moment.
      this.db.update(path, { expired: true, expiredDate: serverTime() }).catch(error => console.warn('The code was not ended.', error));
    });
  }

  async createQRcode(printed = false) {
    const { db, gv } = this;
    const { held, messages, shopkey, viewer } = this.session;
    if (held.has('generating')) return void messages.toast('Please try again in few seconds');
    held.after('generating', PAUSE_MS, () => undefined);

    this.origin = await held.latest('address', this.appAddress.originForCodes());
    const collection = attendanceCodesPath(shopkey);
    const [old, code] = [this.current?.code, db.newId()];
    const createdBy = { uid: viewer.uid, name: gv.user?.name ?? '', role: gv.user?.shopowner ?? null };
    const unused = { updatedDate: null, expiredDate: null, expired: null, scannedBy: [] };
    this.generated = { code, shopkey, timelimit: CODE_SECONDS[printed ? 'printed' : 'shown'] };
    try {
      // Not a queued write: a code that the server does not have must not be shown.
      await db.transaction(async transaction => {
        if (old) transaction.delete(docIn(collection, old));
        transaction.set(docIn(collection, code), { createdBy, createdDate: serverTime(), shopkey, ...unused });
      });
    } catch (error) {
      return tellFailure(messages, 'No code was made.', error);
    }
    this.afterValidating = '';
    if (printed) void this.printRoster(this.addressOf(code));
  }

  private addressOf(code: string) {
    return `${this.origin}/roster/${code}`;
  }

  private async printRoster(address: string) {
    const { printer_setting, name } = this.session.shopdata;
    const loading = import('#printing').then(m => m.PrinterService);
    const printfunc = await fetchedService(this.injector, loading, 'The code was not printed.');
    const today = localDate(shopClock(this.session.shopdata, new Date()));
    printfunc?.printRosterQR(printer_setting, name, this.gv.receiptPrintSelected, address, today);
  }

  /** Withdraws the code that this device has made, and no other. */
  async terminateCode() {
    const { generated } = this;
    this.generated = undefined;
    if (!generated) return;
    const path = docIn(attendanceCodesPath(generated.shopkey), generated.code);
    await this.db.delete(path).catch(error => console.warn('The code runs out by itself.', error));
  }

  /** Developers open the code on the same device, so it must outlive this page. */
  qrclick() {
    if (!this.session.viewer.developer || !this.current) return;
    this.generated = undefined;
    void this.nav.navigateRoot(`/roster/${this.current.code}`);
  }
}
