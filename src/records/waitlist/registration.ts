import type { WaitingParty } from '../waiting-list';

/** The kiosk names its shop; a guest's phone, the QR link that it has scanned. */
export type RegistrationPlace = { shopkey: string } | { qrkey: string };

/** What `joinWaitlist` takes. The device chooses the entry's `id`, so asking again after a lost answer makes no second entry. */
export type RegistrationRequest = RegistrationPlace & { id: string; party: WaitingParty; timeZoneId: string };

export interface RegistrationAnswer {
  number: number;
  /** Minutes, as told by SMS. */
  estimate?: number | null;
}

/** For trying the QR page out: it is registered, but gets no message. */
export const TEST_CONTACT = '+6100000000';
