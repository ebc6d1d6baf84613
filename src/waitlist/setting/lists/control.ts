import { increment, serverTime } from '#platform';
import { type Changes, randomKey, smsOutboxPath, twoDigits, type WaitingEntry } from '#records';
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

/** Calls, seats or cancels a party, unless another device has finished with it meanwhile; and then sends its SMS. */
export async function controlParty(page: QueueSettingPage, data: ListedEntry, target: ControlTarget) {
  const { db, messages, settings, connectTvList } = page;
  const { useSMSalert, SMSalertLevel } = settings;
  const { data: chosen } = await page.dialogs.open(page.held, controlModal, { target, data, useSMSalert, SMSalertLevel, connectTvList });
  if (!chosen) return;

  const { action, sendSMS } = chosen;
  const number = twoDigits(data.number);
  const changes = { ...changesFor(action), moveId: randomKey() };
  const entry = await changeEntry(db, data.id, ['wait', 'call'], changes).catch(error => {
    tellFailure(messages, `Number ${number} was not changed.`, error);
    return null;
  });
  if (entry === undefined) messages.toast(`Number ${number} is no longer waiting.`);
  if (!entry || !sendSMS || action === 'confirm') return;

  await db
    .add(smsOutboxPath, { ...staffNotice(entry, action), createdDate: serverTime() })
    .catch(error => tellFailure(messages, `The SMS to number ${number} was not sent.`, error));
}
