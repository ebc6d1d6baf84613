import { collectionPath, type Stamp } from '#records';

export interface CheckinGuest {
  name: string;
  address: string;
  email: string;
  /** The mobile number. */
  contact: string;
}

/** `checkin/{id}`: a party's visit to a shop. */
export interface CheckinRecord {
  customer: CheckinGuest[];
  /** When the guest opened the page, by their device's clock. */
  checkin: Stamp;
  shopkey: string;
  shopname?: string;
}

export const checkinsPath = collectionPath<CheckinRecord>('checkin');

/** The four texts and nothing else, whatever was stored or typed. */
export function guestOf(details?: Partial<Record<keyof CheckinGuest, unknown>> | null): CheckinGuest {
  const text = (field: keyof CheckinGuest) => (typeof details?.[field] === 'string' ? details[field] : '');
  return { name: text('name'), address: text('address'), email: text('email'), contact: text('contact') };
}

export const isComplete = (guest: CheckinGuest) => Object.values(guestOf(guest)).every(text => text.trim());
