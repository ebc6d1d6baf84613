import { shopClock, toDate } from '#records';
import {
  ALL_SUBSCRIBERS,
  groupsIn,
  LONGEST_MESSAGE,
  mainTextOf,
  optOutLine,
  type RecipientGroups,
  recipientsAndCost,
  type SubscriberList,
  type TimeToSend,
} from '#records/campaign';
import type { Campaign } from '../dashboard/cards';

/** The campaign in the composer. Its count and cost follow every change of text and groups. */
export class Draft {
  /** The stored campaign that it goes on with. */
  saved?: Campaign;
  mainMessage = '';
  recipientGroup: RecipientGroups = {};
  groups: ReturnType<typeof groupsIn> = [];
  totalRecipient = 0;
  estimatedSMSExpense: string | number = 0;
  timeToSendSelectedSegment: TimeToSend = 'sendNow';
  /** "2026-03-04" and "10:00" on the shop's clock, or empty. */
  sendLaterDate = '';
  sendLaterTime = '';
  /** The text was changed since the composer was opened. */
  dataChanged = false;
  private heading = '';
  private optOutMessage: string;
  private awaitsSubscribers = false;

  /** The `id` is chosen now, so that confirming again after a lost answer finds the campaign sent. */
  constructor(
    public id: string,
    readonly from: string,
    webOrigin: string,
  ) {
    this.optOutMessage = optOutLine(webOrigin);
  }

  /** What is stored; empty while there is no text. */
  get message() {
    return this.mainMessage && this.mainMessage + this.optOutMessage;
  }

  /** What phones show, and what counts for its price. */
  get sentText() {
    return this.message && this.heading + this.message;
  }

  get mainMessageMaxlength() {
    return LONGEST_MESSAGE - this.heading.length - this.optOutMessage.length;
  }

  /** "2026-03-04T10:00", once both are chosen for a later sending. */
  get sendAt() {
    const isChosen = this.timeToSendSelectedSegment === 'sendLater' && this.sendLaterDate && this.sendLaterTime;
    return isChosen ? `${this.sendLaterDate}T${this.sendLaterTime}` : undefined;
  }

  setText(text: string) {
    this.mainMessage = text.slice(0, this.mainMessageMaxlength);
    // Half an emoji cannot be stored.
    if (text !== this.mainMessage) this.mainMessage = this.mainMessage.replace(/\p{Surrogate}$/u, '');
    this.getTotalRecipientAndExpense(this.recipientGroup);
  }

  validMessageLength(typed: string) {
    this.dataChanged = true;
    this.setText(typed);
  }

  /** Starts from the text and the time of an earlier campaign. */
  takeUp({ message, timeToSendType = 'sendNow', reservedDate }: Campaign, timeZoneId: string) {
    this.setText(mainTextOf(message));
    this.timeToSendSelectedSegment = timeToSendType;
    if (timeToSendType !== 'sendLater' || !reservedDate) return;
    const { text } = shopClock({ timeZoneId }, toDate(reservedDate));
    [this.sendLaterDate, this.sendLaterTime] = [text.slice(0, 10), `${text.slice(11, 13)}:00`];
  }

  /** The group is empty until the subscribers are known. */
  defaultRecipientGroup() {
    this.setGroup(ALL_SUBSCRIBERS, []);
    this.awaitsSubscribers = true;
  }

  takeSubscribers({ contacts, webOrigin, heading }: SubscriberList) {
    if (this.awaitsSubscribers) this.setGroup(ALL_SUBSCRIBERS, contacts);
    [this.heading, this.optOutMessage] = [heading, optOutLine(webOrigin)];
    this.setText(this.mainMessage);
  }

  setGroup(name: string, contacts: string[]) {
    if (name === ALL_SUBSCRIBERS) this.awaitsSubscribers = false;
    this.getTotalRecipientAndExpense({ ...this.recipientGroup, [name]: { contacts } });
  }

  deleteExtractData(name: string) {
    if (name === ALL_SUBSCRIBERS) this.awaitsSubscribers = false;
    const { [name]: _, ...others } = this.recipientGroup;
    this.getTotalRecipientAndExpense(others);
  }

  getTotalRecipientAndExpense(groups: RecipientGroups) {
    Object.assign(this, recipientsAndCost(groups, this.sentText));
    this.groups = groupsIn(groups);
  }
}
