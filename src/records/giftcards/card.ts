import type { GiftCard } from '../giftcard';
import { randomDigits } from '../keys';
import { type StoredTime, toDate } from '../stamp';
import { twoDigits } from '../time-words';

const VALID_YEARS = 3;

/** "12345 678" is "1234 5678": as numbers are stored and found. */
export const groupedNumber = (typed: string) => typed.replace(/\s/g, '').replace(/.{4}(?=.)/g, '$& ');

export const generateBarcodeNumber = () => groupedNumber(randomDigits(16));
export const generateCVV = () => randomDigits(3);

/** What a card's CODE128 barcode holds. */
export const barcodeText = ({ barcodeNumber, cvv }: Pick<GiftCard, 'barcodeNumber' | 'cvv'>) => `${barcodeNumber} ${cvv}`;

const expiryOf = (issued: Date) => new Date(issued.getFullYear() + VALID_YEARS, issued.getMonth(), issued.getDate(), 23, 59, 59);

/** A card lasts until 23:59:59 of the day three years after its activation or last top-up. An unissued one does not expire. */
export function isExpired(activatedAt: StoredTime | null | undefined, now: Date): boolean {
  const activated = toDate(activatedAt);
  return !!activated && expiryOf(activated) <= now;
}

/** The first and the last day as "05/03/2027", or with "short" as "05/03/27". Both are empty for an unissued card. */
export function validityTexts(from: StoredTime | null | undefined, years: 'long' | 'short' = 'long'): [issued: string, expires: string] {
  const issued = toDate(from);
  const text = (day: Date) =>
    [day.getDate(), day.getMonth() + 1, day.getFullYear() % (years === 'short' ? 100 : 10_000)].map(twoDigits).join('/');
  return issued ? [text(issued), text(expiryOf(issued))] : ['', ''];
}

type GiftcardState = 'unissued' | 'active' | 'deactivated' | 'expired';

export function stateOf({ isActivated, activatedAt }: Pick<GiftCard, 'isActivated' | 'activatedAt'>, now: Date): GiftcardState {
  if (isExpired(activatedAt, now)) return 'expired';
  if (isActivated) return 'active';
  return activatedAt ? 'deactivated' : 'unissued';
}
