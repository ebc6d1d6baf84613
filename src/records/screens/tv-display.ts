import { collectionPath, docIn } from '../paths';

/** "NONE": the chosen board is not set up. "waitlist" is the older form of "wait". Empty once the TV is released. */
export type DisplayMode = 'wait' | 'waitlist' | 'Pickup' | 'Promotion' | 'Digital Signage' | 'NONE' | '';

/** `androidtv/{id}`: the TV's own display app creates it, and a shop claims it. */
export interface TvDisplay {
  /** What the TV's QR code holds. */
  uuid: string;
  pincode?: string;
  /** Empty once the TV is released. */
  shopkey?: string;
  shopname?: string;
  name?: string;
  /** "Sat Dec 19 2026 15:30:00 GMT+1000 (Australian Eastern Standard Time)" */
  connect_date?: string;
  display_mode?: DisplayMode;
}

export const tvsPath = collectionPath<TvDisplay>('androidtv');
export const tvPath = (id: string) => docIn(tvsPath, id);
