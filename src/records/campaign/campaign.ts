import { collectionPath, docIn, docPath } from '../paths';
import type { Stamp } from '../stamp';
import { estimatedExpense } from './message';

/** `list/{shopkey}/info/smsSetting` */
export interface SmsSetting {
  /** For each guide, whether it is still unread. */
  guideShow?: boolean[];
  /** For each sample, whether it is still offered. */
  sample?: boolean[];
  totalSent?: number;
  expenseUntilNow?: number;
}

export const smsSettingPath = (shopkey: string) => docPath<SmsSetting>('list', shopkey, 'info', 'smsSetting');

export const FIRST_SMS_SETTING: Required<SmsSetting> = {
  guideShow: [true, true],
  sample: [true, true, true, true],
  totalSent: 0,
  expenseUntilNow: 0,
};

export interface RecipientGroup {
  contacts: string[];
}

/** The groups by name, and beside them the distinct numbers of all. */
export interface RecipientGroups {
  [name: string]: RecipientGroup | string[] | undefined;
  deduplicatedContacts?: string[];
}

export type TimeToSend = 'sendNow' | 'sendLater';

/** `list/{shopkey}/smslist/{id}` */
export interface SmsCampaign {
  from: string;
  /** With the opt-out line and its placeholder. */
  message?: string;
  timeToSendType?: TimeToSend;
  recipientGroup?: RecipientGroups;
  totalRecipient?: number;
  /** "3.60", or 0 where no estimate was made. */
  estimatedSMSExpense?: string | number;
  /** "reserved" waits for `reservedDate`; "confirmed" is sent. Devices write only "saved". */
  state: 'saved' | 'reserved' | 'confirmed';
  /** False once a sent campaign's card was removed. */
  show: boolean;
  createdDate: Stamp;
  lastModifiedDate: Stamp;
  confirmedDate?: Stamp;
  reservedDate?: Stamp;
  /** True from the moment it counts as sent until all its messages are in the outbox, then false until each of them has left or failed. */
  sending?: boolean;
  /** How many recipients got no message: they have opted out, are no subscribers, or the carrier has not taken it. */
  skipped?: number;
}

export const campaignsPath = (shopkey: string) => collectionPath<SmsCampaign>('list', shopkey, 'smslist');
export const campaignPath = (shopkey: string, id: string) => docIn(campaignsPath(shopkey), id);

export const ALL_SUBSCRIBERS = 'All Subscribers';
export const MOST_GROUPS = 5;

/** By name, which for added groups is the order in which they were added. */
export const groupsIn = (groups: RecipientGroups = {}) =>
  Object.keys(groups)
    .sort()
    .flatMap(name => {
      const group = groups[name];
      return group && !Array.isArray(group) ? [{ name, contacts: group.contacts ?? [] }] : [];
    });

/** Who gets a message, each number once, and what that costs. */
export function recipientsAndCost(groups: RecipientGroups, message: string) {
  const deduplicatedContacts = [...new Set(groupsIn(groups).flatMap(({ contacts }) => contacts))].filter(Boolean);
  const recipientGroup: RecipientGroups = { ...groups, deduplicatedContacts };
  const totalRecipient = deduplicatedContacts.length;
  return { recipientGroup, totalRecipient, estimatedSMSExpense: estimatedExpense(message, totalRecipient) };
}

/** What a device sends to `confirmSmsCampaign`. It chooses the id, so that a second try finds the first. */
export interface CampaignConfirmation {
  shopkey: string;
  id: string;
  /** It was opened from a saved campaign, which must still be there. */
  wasSaved: boolean;
  /** Without the opt-out line. */
  mainMessage: string;
  groups: (RecipientGroup & { name: string })[];
  /** "2026-03-04T10:00" on the shop's clock; none for at once. */
  sendAt?: string;
}

/** "already": it was sent or scheduled before. "deleted": the saved campaign is gone. "past": its hour has passed. */
export type ConfirmationOutcome = 'accepted' | 'already' | 'deleted' | 'past';
