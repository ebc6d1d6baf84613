// The device of the member who starts or finishes work.
import { tellMembersFailure } from '#admin';
import { errorCode, pause, within } from '#platform';
import { deviceZone, isDocumentId } from '#records';
import { CODE_SECONDS, dayIn, type ScanAnswer } from '#records/roster';
import { rich, type Wording } from '#ui';
import { dateText } from '#ui/date-text';
import { workTimeText } from '../grid/grid';
import type { RosterPage } from '../roster.page';

const TRIES = 3;
const ANSWER_MS = 8000;
const STARTED = rich`Success<i>!</i><br/> Started work`;
const FINISHED = rich`Success<i>!</i><br/> Finished work`;
const NO_CODE = "Coudn't get QR from server. Internet connection may be unstable";

export async function ineternalScanBarcode(page: RosterPage) {
  void page.terminateCode();
  let scanned;
  try {
    scanned = await page.shell.scanner.scan('Scan QR Code');
  } catch (error) {
    const reason = (error as Error | undefined)?.message || 'Failed to run QR-Scanner on this device.';
    const message = page.gv.nativeShell ? reason : 'This is for iOS or Android devices for manual scan.';
    await page.ask(messages => messages.alert({ message }));
    return;
  }
  if (scanned?.format !== 'QR_CODE') return;
  const code = scanned.text.split('roster/')[1];
  if (code) await page.getScannedCode(code);
  else page.messages.toast("Couldn't get the code [1]");
}

export async function getScannedCode(page: RosterPage, code: string) {
  if (isDocumentId(code)) await codeValidate(page, code);
  else refuse(page, 'failed', 'Not matched data');
}

async function codeValidate(page: RosterPage, code: string) {
  const { messages } = page;
  const scan = { shopkey: page.shopkey, scanId: page.db.newId() };
  const request = { ...scan, code, zone: deviceZone(), printedHere: page.timelimit === CODE_SECONDS.printed };
  const validating = insist<ScanAnswer>(page, 'scanAttendance', request).catch(error => {
    console.warn('The scan was not taken.', error);
    return { outcome: 'unknown' } as const;
  });
  const answer = await messages.while(validating, 'Validating...');

  switch (answer.outcome) {
    case 'unknown':
      return refuse(page, 'failed', NO_CODE);
    case 'used':
      if (answer.by === undefined) return refuse(page, 'expired', 'Scanned expired QR code');
      page.afterValidating = 'expired';
      return inform(page, `Key expired by ${answer.by}`);
    case 'late':
      page.afterValidating = 'expired';
      return inform(page, 'Key expired');
  }
  page.afterValidating = 'success';
  switch (answer.outcome) {
    case 'started':
      return inform(page, STARTED);
    case 'finished':
      return inform(page, FINISHED);
    case 'unfinished':
      return showPrevDayRosterFinishAlert(page, scan);
    case 'overwrite':
      return offerOverwrite(page, scan, new Date(answer.finishedAt));
    case 'nothing': {
      const message = "At this hour a scan can only finish yesterday's work. Please ask a manager to enter your hours.";
      await page.ask(messages => messages.alert({ header: 'Nothing was recorded', message }));
    }
  }
}

async function showPrevDayRosterFinishAlert(page: RosterPage, scan: object) {
  const message = rich`You have an unfinished task. <br />Do you want to finish it first?`;
  const agrees = await page.ask(messages => messages.confirm({ header: 'Unfinished Schedule', message, ok: 'Finish Work' }));
  if (agrees && (await confirmFinish(page, scan))) inform(page, FINISHED);
}

async function offerOverwrite(page: RosterPage, scan: object, finished: Date) {
  const message = `${workTimeText(page.shopdata, finished)}, ${dateText(dayIn(page.shopdata, finished), 'EEE d MMM y')}`;
  if (await page.ask(messages => messages.confirm({ header: 'Overwrite last attempt?', message, ok: 'Overwirte' })))
    await confirmFinish(page, scan);
}

async function confirmFinish(page: RosterPage, scan: object): Promise<boolean> {
  try {
    await page.messages.while(insist(page, 'confirmFinish', scan));
    return true;
  } catch (error) {
    tellMembersFailure(page.messages, 'The finish was not recorded.', error);
    return false;
  }
}

/** Asks again while there is no answer. The functions know a repeated scan by its id. */
async function insist<Answer>(page: RosterPage, name: string, request: object, tries = TRIES): Promise<Answer> {
  try {
    return await within(ANSWER_MS, page.functions.call<Answer>(name, request));
  } catch (error) {
    if (tries === 1 || /denied|not-found|invalid/.test(errorCode(error) ?? '')) throw error;
    await pause(1000);
    return insist(page, name, request, tries - 1);
  }
}

function inform(page: RosterPage, message: Wording) {
  page.messages.loading(message, { spinner: false, duration: 1000, backdropDismiss: true, cssClass: 'inform' });
}

function refuse(page: RosterPage, outcome: 'expired' | 'failed', message: string) {
  page.afterValidating = outcome;
  page.messages.toast(message, { duration: 5000 });
  if (page.cd) void page.nav.navigateRoot('/roster');
}
