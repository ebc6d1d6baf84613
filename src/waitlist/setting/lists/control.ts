import { errorCode, increment, serverTime } from '#platform';
import { type Changes, docIn, randomKey, smsOutboxPath, twoDigits, type WaitingEntry } from '#records';
import { staffNotice } from '#records/waitlist';
import { modal, tellFailure } from '#ui';
import { changeEntry } from '../../change-entry';
import { type ControlAction, type ControlTarget, QueueControlModal } from '../../cnc/cnc.page';
import type { QueueSettingPage } from '../setting.page';
import type { ListedEntry } from './rows';

const controlModal = modal(async () => QueueControlModal, { cssClass: 'auto-height' });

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
  const changes = { ...changesFor(action), moveId: randomKey() };
  const change = (text?: Exclude<ControlAction, 'confirm'>) =>
    changeEntry(db, data.id, ['wait', 'call'], changes, (writes, entry) => {
      if (text) writes.set(docIn(smsOutboxPath, db.newId()), { ...staffNotice(entry, text), createdDate: serverTime() });
    });
  const text = sendSMS && action !== 'confirm' ? action : undefined;
  const changing = change(text).catch(error => {
    if (!text || errorCode(error) !== 'permission-denied') throw error;
    // A number that cannot be texted must not keep its party in the line.
    tellFailure(messages, `The SMS to number ${number} was not sent.`, error);
    return change();
  });
  const entry = await changing.catch(error => {
    tellFailure(messages, `Number ${number} was not changed.`, error);
    return null;
  });
  if (entry === undefined) messages.toast(`Number ${number} is no longer waiting.`);
}
