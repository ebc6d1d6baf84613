// What a party is told by SMS.
import { nameOfShop } from '../shop';
import { SMS_SENDER, type SmsMessage } from '../sms';
import { twoDigits } from '../time-words';
import type { WaitingEntry } from '../waiting-list';
import { estimateText } from './estimate';

type Addressee = Pick<WaitingEntry, 'number' | 'contact' | 'shopkey' | 'shopName'>;
type WaitNotice = Omit<SmsMessage, 'createdDate'>;

interface Registered {
  id: string;
  /** Minutes. */
  estimate?: number;
  webOrigin: string;
}

/**
 * A missing contact becomes the empty text, which `isTextable` turns down; the notices below do
 * not check it themselves.
 */
const envelope = ({ contact = '', shopkey }: Addressee) => ({ from: SMS_SENDER, to: contact, shopkey, sentDate: null });

/** A text costs by its length. */
const nameIn = ({ shopName }: Addressee) => nameOfShop({ name: shopName }).slice(0, 40);

/**
 * A plus and 8 to 15 digits, without spaces. `TEST_CONTACT` has ten digits and passes, so this
 * check alone does not hold its message back.
 */
export const isTextable = ({ contact }: Pick<WaitingEntry, 'contact'>) => /^\+\d{8,15}$/.test(contact ?? '');

export function kioskNotice(entry: Addressee, { id, estimate, webOrigin }: Registered): WaitNotice {
  const waitnum = twoDigits(entry.number);
  // An undefined estimate drops its whole line; 75 minutes read "1hr 15mins ".
  const body = [
    `You are queuing #${waitnum} `,
    estimate === undefined ? '' : `\nEstimated waiting is ${estimateText(estimate)}`,
    `\n\nCheck your turn at ${webOrigin}/wg/${id}`,
    '\nIf you change your mind, please let us know.',
  ].join('');
  return { ...envelope(entry), body, type: 'waitin', waitnum };
}

/**
 * Differs from the kiosk's in its link path and in carrying neither `type` nor `waitnum`.
 */
export function phoneNotice(entry: Addressee, { id, estimate, webOrigin }: Registered): WaitNotice {
  const body = [
    `You've been added to the ${nameIn(entry)} waitlist as # ${twoDigits(entry.number)} in line.`,
    estimate === undefined ? '' : `\n\n Estimated wait is ${estimateText(estimate)}`,
    `\n\nVisit and check live queue at ${webOrigin}/waitingguest/${id}`,
    '\nIf you change your mind for queuing in, please let us know via the link.\n\nThank you for your patience.',
  ].join('');
  return { ...envelope(entry), body };
}

/**
 * "call" and "recall" share one text and differ only in the `type` that goes along.
 */
export function staffNotice(entry: Addressee, type: NonNullable<WaitingEntry['notice']>): WaitNotice {
  // The number stays unpadded: party 7 reads "#7" here but "#07" in the kiosk's notice.
  const [waitnum, shop] = [entry.number ?? '', nameIn(entry)];
  const body =
    type === 'cancel'
      ? `Your waiting has cancelled.\n\nSorry to let you go. We hope to see you soon.\n\nFrom ${shop}`
      : `#${waitnum}, It's your turn for the ${shop}.\n\n` +
        "If we can't locate you, the next team will be served.\nOur staff will assist you shortly.\nThank you.";
  return { ...envelope(entry), body, type, waitnum };
}
