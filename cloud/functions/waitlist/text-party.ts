import { docIn, smsOutboxPath, toDate, type WaitingEntry, waitingListPath } from '#records';
import { isTextable, staffNotice } from '#records/waitlist';
import { isOverLimit } from '../../errors';
import { isGeneratedId } from '../../input';
import { isApprovedShop } from '../access';
import { serverTime } from '../documents';
import type { Allowance, Trigger } from '../function';
import { NOTICES_LAST_MS } from '../sms/send-sms';

const TEXTS_TO_ONE_NUMBER: Allowance = { times: 10, minutes: 60 };
/** Else staff could have somebody's phone ring day and night. */
const TEXTS_TO_ONE_NUMBER_IN_A_DAY: Allowance = { times: 20, minutes: 24 * 60 };
const TEXTS_OF_ONE_SHOP: Allowance = { times: 300, minutes: 60 };
/** More than a door sees in a day. */
const TEXTS_OF_ONE_SHOP_IN_A_DAY: Allowance = { times: 2000, minutes: 24 * 60 };

/** Tells a party that staff have called or cancelled it, when they ask for that. Staff choose neither words nor number. */
export const textParty: Trigger<WaitingEntry> = {
  collection: waitingListPath,
  async changed({ before, after }, { documents, limits, now }) {
    const { notice, moveId, shopkey, contact } = after;
    // Devices choose this id. With that of a campaign's message, the text would take its place.
    if (!notice || !isGeneratedId(moveId) || moveId === before.moveId || !isTextable(after)) return;
    const movedAt = toDate(notice === 'cancel' ? after.canceldate : after.calldate);
    if (!movedAt || now.getTime() - movedAt.getTime() > NOTICES_LAST_MS) return;
    if (!(await isApprovedShop(documents, shopkey))) return;

    let failure: string | undefined;
    try {
      await limits.spend(`waitlist/staff/number/${contact}`, TEXTS_TO_ONE_NUMBER);
      await limits.spend(`waitlist/staff/number/${contact}/day`, TEXTS_TO_ONE_NUMBER_IN_A_DAY);
      await limits.spend(`waitlist/staff/${shopkey}`, TEXTS_OF_ONE_SHOP);
      await limits.spend(`waitlist/staff/${shopkey}/day`, TEXTS_OF_ONE_SHOP_IN_A_DAY);
    } catch (error) {
      if (!isOverLimit(error)) throw error;
      failure = 'There were too many texts.';
    }
    const path = docIn(smsOutboxPath, moveId);
    await documents.transaction(async transaction => {
      if (await transaction.get(path)) return;
      // One that has failed already is not sent, and the shop's screens say so: staff would wait for the party.
      transaction.create(path, {
        ...staffNotice(after, notice),
        createdDate: serverTime(),
        ...(failure && { failure, sentDate: serverTime() }),
      });
    });
  },
};
