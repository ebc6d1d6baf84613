/*
 * Takes a scanned attendance code to the server and tells the member what came of it. A code comes
 * from the device's scanner or straight into `getScannedCode`, is checked for its form and goes to
 * `scanAttendance`. Some answers end there, others lead to a question, and a yes sends
 * `confirmFinish` with the same scan id. The state of the last scan is kept in the shared
 * `codes.afterValidating`. Both server calls go through `insist`, which may send them more than
 * once.
 */
import { inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { tellMembersFailure } from '#admin';
import { GlobalVarService } from '#app';
import { CloudFunctions, Database, errorCode, pause, Shell, within } from '#platform';
import { deviceZone, isDocumentId } from '#records';
import { CODE_SECONDS, dayIn, type ScanAnswer } from '#records/roster';
import { rich, type Wording } from '#ui';
import { dateText } from '#ui/date-text';
import { workTimeText } from '../grid/grid';
import type { RosterSession } from '../session';
import type { AttendanceCodes } from './codes';

const TRIES = 3;
/**
 * Holds for one try. Three tries with a second between them make a member wait about 26 seconds at
 * most for a server that stays silent.
 */
const ANSWER_MS = 8000;
const STARTED = rich`Success<i>!</i><br/> Started work`;
const FINISHED = rich`Success<i>!</i><br/> Finished work`;
const NO_CODE = "Coudn't get QR from server. Internet connection may be unstable";

/** The member's device, which scans a code to start or finish work. */
export class Scanning {
  private readonly db = inject(Database);
  private readonly functions = inject(CloudFunctions);
  private readonly gv = inject(GlobalVarService);
  private readonly nav = inject(NavController);
  private readonly shell = inject(Shell);
  /** The code in the address, which a phone's camera has opened. */
  readonly cd = inject(ActivatedRoute, { optional: true })?.snapshot.paramMap.get('cd');

  constructor(
    private readonly session: RosterSession,
    private readonly codes: AttendanceCodes,
  ) {}

  async ineternalScanBarcode() {
    // Not awaited, so a slow delete does not hold up the scanner. `terminateCode` catches the
    // failure of that delete itself.
    void this.codes.terminateCode();
    let scanned;
    try {
      scanned = await this.shell.scanner.scan('Scan QR Code');
    } catch (error) {
      // `||` also replaces an empty message, so the alert has something to say.
      const reason = (error as Error | undefined)?.message || 'Failed to run QR-Scanner on this device.';
      const message = this.gv.nativeShell ? reason : 'This is for iOS or Android devices for manual scan.';
      await this.session.ask(messages => messages.alert({ message }));
      return;
    }
    // A scan without a result, or of another kind of barcode, ends here without a message.
    if (scanned?.format !== 'QR_CODE') return;
    // An address ending in 'roster/abc' gives 'abc'. Text without 'roster/' gives undefined and
    // leads to the toast.
    const code = scanned.text.split('roster/')[1];
    if (code) await this.getScannedCode(code);
    else this.session.messages.toast("Couldn't get the code [1]");
  }

  async getScannedCode(code: string) {
    // Text that cannot be a document id is refused here, without a call to the server.
    if (isDocumentId(code)) await this.codeValidate(code);
    else this.refuse('failed', 'Not matched data');
  }

  private async codeValidate(code: string) {
    const { messages } = this.session;
    // The id is made once for each scan and travels with the retries and a later `confirmFinish`,
    // so that the server can tell a repeat from a new scan.
    const scan = { shopkey: this.session.shopkey, scanId: this.db.newId() };
    const request = { ...scan, code, zone: deviceZone(), printedHere: this.codes.timelimit === CODE_SECONDS.printed };
    // A failure becomes an outcome of its own, so the code below has a single path for whatever
    // happened.
    const validating = this.insist<ScanAnswer>('scanAttendance', request).catch(error => {
      console.warn('The scan was not taken.', error);
      return { outcome: 'unknown' } as const;
    });
    const answer = await messages.while(validating, 'Validating...');

    switch (answer.outcome) {
      case 'unknown':
        return this.refuse('failed', NO_CODE);
      case 'used':
        // Without a name this is a plain refusal, which also leaves the code's address. With a
        // name the member is told who used it.
        if (answer.by === undefined) return this.refuse('expired', 'Scanned expired QR code');
        this.codes.afterValidating = 'expired';
        return this.inform(`Key expired by ${answer.by}`);
      case 'late':
        this.codes.afterValidating = 'expired';
        return this.inform('Key expired');
    }
    this.codes.afterValidating = 'success';
    switch (answer.outcome) {
      case 'started':
        return this.inform(STARTED);
      case 'finished':
        return this.inform(FINISHED);
      case 'unfinished':
        return this.showPrevDayRosterFinishAlert(scan);
      case 'overwrite':
        // `finishedAt` is turned into a Date here, because the question shows it as a time and a
        // day.
        return this.offerOverwrite(scan, new Date(answer.finishedAt));
      case 'nothing': {
        const message = "At this hour a scan can only finish yesterday's work. Please ask a manager to enter your hours.";
        await this.session.ask(messages => messages.alert({ header: 'Nothing was recorded', message }));
      }
    }
  }

  private async showPrevDayRosterFinishAlert(scan: object) {
    const message = rich`You have an unfinished task. <br />Do you want to finish it first?`;
    const agrees = await this.session.ask(messages => messages.confirm({ header: 'Unfinished Schedule', message, ok: 'Finish Work' }));
    // Success is told only after the member agreed and the server took the finish. A no sends
    // nothing.
    if (agrees && (await this.confirmFinish(scan))) this.inform(FINISHED);
  }

  private async offerOverwrite(scan: object, finished: Date) {
    const message = `${workTimeText(this.session.shopdata, finished)}, ${dateText(dayIn(this.session.shopdata, finished), 'EEE d MMM y')}`;
    if (await this.session.ask(messages => messages.confirm({ header: 'Overwrite last attempt?', message, ok: 'Overwirte' })))
      await this.confirmFinish(scan);
  }

  /**
   * Gives false instead of throwing. The failure has been told by then, so callers need not report
   * it again.
   */
  private async confirmFinish(scan: object): Promise<boolean> {
    try {
      await this.session.messages.while(this.insist('confirmFinish', scan));
      return true;
    } catch (error) {
      tellMembersFailure(this.session.messages, 'The finish was not recorded.', error);
      return false;
    }
  }

  /** Asks again while there is no answer. The functions know a repeated scan by its id. */
  private async insist<Answer>(name: string, request: object, tries = TRIES): Promise<Answer> {
    try {
      // Running out of time does not show whether the server did the work, which is why a repeat
      // must carry the same `scanId`.
      return await within(ANSWER_MS, this.functions.call<Answer>(name, request));
    } catch (error) {
      // These errors would come back the same on another try, so they are passed on at once, as is
      // the error of the last try.
      if (tries === 1 || /denied|not-found|invalid/.test(errorCode(error) ?? '')) throw error;
      await pause(1000);
      // `tries` counts down from 3, and the call made with 1 is the last.
      return this.insist(name, request, tries - 1);
    }
  }

  private inform(message: Wording) {
    // Closes by itself after a second or at a tap beside it, so nothing waits for it.
    this.session.messages.loading(message, { spinner: false, duration: 1000, backdropDismiss: true, cssClass: 'inform' });
  }

  private refuse(outcome: 'expired' | 'failed', message: string) {
    this.codes.afterValidating = outcome;
    this.session.messages.toast(message, { duration: 5000 });
    // Only for a code opened through the address: going to the plain roster takes the refused code
    // out of it.
    if (this.cd) void this.nav.navigateRoot('/roster');
  }
}
