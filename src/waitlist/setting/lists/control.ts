/*
 * Lets staff call, seat or cancel a listed party: a dialog yields the action, changesFor turns it
 * into fields, and changeEntry writes them if the party still waits or has been called. Database,
 * dialogs and settings come from the page that is passed in, so nothing is kept here between
 * calls.
 */
import { increment, serverTime } from '#platform';
import { type Changes, isApproved, twoDigits, type WaitingEntry } from '#records';
import { isTextable } from '#records/waitlist';
import { modal, tellFailure } from '#ui';
import { changeEntry } from '../../change-entry';
import { type ControlAction, type ControlTarget, QueueControlModal } from '../../cnc/cnc.page';
import type { QueueSettingPage } from '../setting.page';
import type { ListedEntry } from './rows';

const controlModal = modal(async () => QueueControlModal, { cssClass: 'auto-height' });

/**
 * Every action stamps a date of its own with the server's time. A call also adds one to callcount,
 * so calling a party again takes it from 1 to 2.
 */
function changesFor(action: ControlAction): Changes<WaitingEntry> {
  if (action === 'confirm') return { status: 'confirm', confirmdate: serverTime() };
  if (action === 'cancel') return { status: 'cancel', canceldate: serverTime(), cancelby: 'Staff' };
  return { status: 'call', calldate: serverTime(), callcount: increment(1) };
}

/** Calls, seats or cancels a party, with its SMS, unless another device has finished with it meanwhile. */
export async function controlParty(page: QueueSettingPage, data: ListedEntry, target: ControlTarget) {
  const { db, messages, settings, connectTvList } = page;
  const { useSMSalert, SMSalertLevel } = settings;
  const { data: chosen } = await page.dialogs.open(page.held, controlModal, { target, data, useSMSalert, SMSalertLevel, connectTvList });
  if (!chosen) return;

  const { action, sendSMS } = chosen;
  const number = twoDigits(data.number);
  // Seating a party never asks for a text, whatever sendSMS says.
  const notice = sendSMS && action !== 'confirm' ? action : null;
  const changes = { ...changesFor(action), moveId: db.newId(), notice };
  // A failure becomes null to keep it apart from undefined, which means that the party is no
  // longer waiting. It has been told here, so null passes both checks below in silence.
  const entry = await changeEntry(db, data.id, ['wait', 'call'], changes).catch(error => {
    tellFailure(messages, `Number ${number} was not changed.`, error);
    return null;
  });
  if (entry === undefined) messages.toast(`Number ${number} is no longer waiting.`);
  // The change itself stands even when the text cannot go out, so staff are told only about the
  // text.
  if (entry && notice && !(isTextable(entry) && isApproved(page.shop?.data))) messages.toast(`The SMS to number ${number} was not sent.`);
}
