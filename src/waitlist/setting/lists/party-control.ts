/*
 * Carries out what staff decide about one party, as a class that an owner creates with its own
 * Held. Control runs from the dialog, through changesFor, to a conditional write by changeEntry,
 * and then to the toasts for whatever did not succeed. The fields call inject, so an instance has
 * to be created within an injection context, such as a component's field initialiser.
 */
import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { Database, type Doc, type Held, increment, serverTime } from '#platform';
import { type Changes, isApproved, twoDigits, type WaitingEntry } from '#records';
import type { TvDisplay } from '#records/screens';
import { isTextable, type WaitSettings } from '#records/waitlist';
import { Dialogs, Messages, modal, tellFailure } from '#ui';
import { changeEntry } from '../../change-entry';
import { type ControlAction, type ControlTarget, QueueControlModal } from '../../cnc/cnc.page';
import type { ListedEntry } from './rows';

const controlModal = modal(async () => QueueControlModal, { cssClass: 'auto-height' });

/**
 * The three results differ in which date they stamp, so a party that was called and then seated is
 * given both a calldate and a confirmdate.
 */
function changesFor(action: ControlAction): Changes<WaitingEntry> {
  if (action === 'confirm') return { status: 'confirm', confirmdate: serverTime() };
  if (action === 'cancel') return { status: 'cancel', canceldate: serverTime(), cancelby: 'Staff' };
  return { status: 'call', calldate: serverTime(), callcount: increment(1) };
}

/** Calls, seats or cancels a party, with its SMS, unless another device has finished with it meanwhile. */
export class PartyControl {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);

  constructor(private readonly held: Held) {}

  /**
   * The settings and displays are handed in with each call rather than kept, so the dialog works
   * with what the caller has at that moment.
   */
  async controlParty(data: ListedEntry, target: ControlTarget, settings: WaitSettings, connectTvList: Doc<TvDisplay>[]) {
    const { db, messages } = this;
    const { useSMSalert, SMSalertLevel } = settings;
    const { data: chosen } = await this.dialogs.open(this.held, controlModal, {
      target,
      data,
      useSMSalert,
      SMSalertLevel,
      connectTvList,
    });
    // Closing the dialog without a choice ends here, before anything is written.
    if (!chosen) return;

    const { action, sendSMS } = chosen;
    const number = twoDigits(data.number);
    // For the actions "call" and "cancel" the notice is the action itself, provided that sendSMS
    // was ticked; otherwise it is null.
    const notice = sendSMS && action !== 'confirm' ? action : null;
    const changes = { ...changesFor(action), moveId: db.newId(), notice };
    // Three outcomes leave here: the entry when it was changed, undefined when it was no longer in
    // either status, and null when the write failed and has already been told.
    const entry = await changeEntry(db, data.id, ['wait', 'call'], changes).catch(error => {
      tellFailure(messages, `Number ${number} was not changed.`, error);
      return null;
    });
    if (entry === undefined) messages.toast(`Number ${number} is no longer waiting.`);
    // Checked on the entry that changeEntry returned, not on the row that was pressed, whose data
    // may be older.
    if (entry && notice && !(isTextable(entry) && isApproved(this.gv.shoptemp?.data)))
      messages.toast(`The SMS to number ${number} was not sent.`);
  }
}
